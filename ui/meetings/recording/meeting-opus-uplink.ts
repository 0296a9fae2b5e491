import type { Samples } from './meeting-dsp'
import { OPUS_CONFIG } from './opus-support'
import { OPUS_FRAME_SAMPLES } from './pcm-chunks'

const FRAME_US = (OPUS_FRAME_SAMPLES / OPUS_CONFIG.sampleRate) * 1_000_000
/** When so many encoders in a row have failed before their first packet, none will work any more. */
const MAX_FRUITLESS_ENCODERS = 3

export interface OpusUplinkHandlers {
  /** One packet for each frame, in order. */
  onOpusPayload: (packet: Uint8Array<ArrayBuffer>) => void
  /** A frame is lost, the next ones are encoded again. */
  onCodecError: (error: unknown) => void
}

/** Encodes the meeting's sound. Chromium closes an encoder after any error, so another one takes its place. */
export class MeetingOpusPrivateUplink {
  private encoder: AudioEncoder
  private timestampUs = 0
  private fruitlessEncoders = 0
  private ended = false

  /** Throws where no encoder can be made. */
  constructor(private readonly handlers: OpusUplinkHandlers) {
    this.encoder = this.createEncoder()
  }

  /** Takes one frame of 20 ms. Throws when no encoder works any more. */
  encodeOneFrame(samples: Samples): void {
    if (this.ended) return
    if (this.encoder.state === 'closed') {
      if (this.fruitlessEncoders >= MAX_FRUITLESS_ENCODERS) throw new Error('The Opus encoder keeps failing')
      this.encoder = this.createEncoder()
    }
    const frame = new AudioData({
      format: 'f32',
      sampleRate: OPUS_CONFIG.sampleRate,
      numberOfChannels: OPUS_CONFIG.numberOfChannels,
      numberOfFrames: samples.length,
      timestamp: this.timestampUs,
      data: samples,
    })
    this.timestampUs += FRAME_US
    try {
      this.encoder.encode(frame)
    } catch (error) {
      this.handlers.onCodecError(error)
    } finally {
      frame.close()
    }
  }

  /** Settles when every packet has been handed out. */
  async finalize(): Promise<void> {
    if (this.encoder.state === 'configured') await this.encoder.flush()
    this.dispose()
  }

  /** Packets that haven't come back yet are lost. */
  dispose(): void {
    this.ended = true
    if (this.encoder.state !== 'closed') this.encoder.close()
  }

  private createEncoder(): AudioEncoder {
    this.fruitlessEncoders++
    const encoder = new AudioEncoder({
      output: chunk => {
        this.fruitlessEncoders = 0
        const packet = new Uint8Array(chunk.byteLength)
        chunk.copyTo(packet)
        this.handlers.onOpusPayload(packet)
      },
      error: error => this.handlers.onCodecError(error),
    })
    encoder.configure(OPUS_CONFIG)
    return encoder
  }
}

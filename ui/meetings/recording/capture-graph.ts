import captureWorklet from './capture-worklet?worker&url'
import type { Samples } from './meeting-dsp'

/** A working microphone delivers its first sound in a fraction of this time. */
const FIRST_BLOCK_TIMEOUT_MS = 5000
/** The audio engine's own thread notices in less time that its work is over. */
const LAST_STEP_MS = 500

export interface CaptureGraphOptions {
  /** The audio engine's own rate when absent. */
  sampleRate?: number
  /** Removes tones that are too high for a lower sample rate. */
  lowpass: boolean
  onBlock: (block: Samples) => void
  /** The computer's sound system has failed. No block comes until `resume`. */
  onFailure: () => void
}

/**
 * Mixes microphone and the computer's own sound into one stream of blocks. The stream never stops by itself: another
 * microphone takes the place of the former while the computer's sound goes on.
 */
export class CaptureGraph {
  private microphone: MediaStreamAudioSourceNode | undefined
  private computerSound: MediaStreamAudioSourceNode | undefined

  private constructor(
    private readonly context: AudioContext,
    private readonly capture: AudioWorkletNode,
    private readonly input: AudioNode,
  ) {}

  static async create({
    sampleRate,
    lowpass,
    onBlock,
    onFailure,
  }: CaptureGraphOptions): Promise<CaptureGraph> {
    const context = new AudioContext({ latencyHint: 'interactive', ...(sampleRate && { sampleRate }) })
    try {
      await context.audioWorklet.addModule(captureWorklet)
      const capture = new AudioWorkletNode(context, 'capture-processor', {
        channelCount: 1,
        channelCountMode: 'explicit',
        outputChannelCount: [1],
      })
      // The audio engine runs only nodes that are connected to its output.
      capture.connect(context.destination)
      capture.port.addEventListener('message', ({ data }: MessageEvent<Samples>) => onBlock(data))
      context.addEventListener('error', onFailure)
      return new CaptureGraph(context, capture, lowpass ? lowpassBefore(capture) : capture)
    } catch (error) {
      void context.close()
      throw error
    }
  }

  /** Settles when the first block has come through, so that no recording runs without sound. */
  async start(): Promise<void> {
    const { port } = this.capture
    await new Promise((resolve, reject) => {
      setTimeout(() => reject(new Error('The audio engine delivers no sound')), FIRST_BLOCK_TIMEOUT_MS)
      port.addEventListener('message', resolve, { once: true })
      port.start()
      this.context.resume().catch(reject)
    })
  }

  get sampleRate(): number {
    return this.context.sampleRate
  }

  /** Starts the stream again if it has failed. Where the computer has no sound device, silence comes. */
  resume(): void {
    void this.context.resume().catch(() => undefined) // the sound system is still away
  }

  setMicrophone(stream: MediaStream): void {
    this.microphone?.disconnect()
    this.microphone = this.connect(stream)
  }

  setComputerSound(stream: MediaStream): void {
    this.computerSound?.disconnect()
    this.computerSound = this.connect(stream)
  }

  /** The engine would keep a closed context in memory whose processor still has work to do, or a source. */
  close(): void {
    this.microphone?.disconnect()
    this.computerSound?.disconnect()
    this.capture.port.postMessage('end')
    setTimeout(() => void this.context.close(), LAST_STEP_MS)
  }

  private connect(stream: MediaStream): MediaStreamAudioSourceNode {
    const source = this.context.createMediaStreamSource(stream)
    source.connect(this.input)
    return source
  }
}

function lowpassBefore(next: AudioNode): AudioNode {
  const { context } = next
  const filter = new BiquadFilterNode(context, {
    type: 'lowpass',
    frequency: Math.min(6600, 0.32 * context.sampleRate),
    Q: 0.38,
  })
  filter.connect(next)
  return filter
}

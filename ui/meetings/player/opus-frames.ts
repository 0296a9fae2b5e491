import { OpusUnsupportedError } from './playback-errors'
import { wavHeader } from './wav-header'

const MAX_RECORDING_FRAME_BYTES = 4000
const RECORDING_FRAME_DURATION_US = 20_000
const SAMPLE_RATE = 16_000

/** Packets with their length in two bytes before each, the low byte first. Reading stops where no packet can be. */
export function splitLengthPrefixedFrames(bytes: Uint8Array): Uint8Array[] {
  const frames: Uint8Array[] = []
  for (let at = 0; at + 2 <= bytes.length;) {
    const length = (bytes[at] ?? 0) | ((bytes[at + 1] ?? 0) << 8)
    const end = at + 2 + length
    if (length === 0 || length > MAX_RECORDING_FRAME_BYTES || end > bytes.length) break
    frames.push(bytes.subarray(at + 2, end))
    at = end
  }
  return frames
}

/** Packets of 20 ms as a WAV file; nothing when they hold no sound. */
export async function decodeOpusFrames(frames: Uint8Array[]): Promise<Blob | null> {
  if (typeof AudioDecoder === 'undefined') throw new OpusUnsupportedError()
  if (frames.length === 0) return null
  const sound = collectSamples()
  // An error also ends the flush below.
  const decoder = new AudioDecoder({ output: sound.add, error: () => undefined })
  decoder.configure({ codec: 'opus', sampleRate: SAMPLE_RATE, numberOfChannels: 1 })
  for (const [index, data] of frames.entries()) {
    const timestamp = index * RECORDING_FRAME_DURATION_US
    decoder.decode(
      new EncodedAudioChunk({ type: 'key', timestamp, duration: RECORDING_FRAME_DURATION_US, data }),
    )
  }
  await decoder.flush()
  decoder.close()
  return sound.toWav()
}

/** Holds the sound once, at 16 kHz and 16 bits, a minute in each piece: a browser keeps such pieces outside the page. */
function collectSamples() {
  const minutes: Blob[] = []
  const minute = new Int16Array(60 * SAMPLE_RATE)
  let filled = 0
  let block = new Float32Array(0)
  const store = () => {
    minutes.push(new Blob([minute.subarray(0, filled)]))
    filled = 0
  }
  return {
    add: (data: AudioData): void => {
      if (block.length < data.numberOfFrames) block = new Float32Array(data.numberOfFrames)
      data.copyTo(block, { planeIndex: 0, format: 'f32-planar' })
      // Decoders answer at 48 kHz whatever they are asked for. Nothing above 8 kHz was recorded, so every third sample tells all.
      const step = Math.max(1, Math.round(data.sampleRate / SAMPLE_RATE))
      for (let at = 0; at < data.numberOfFrames; at += step) {
        if (filled === minute.length) store()
        const sample = Math.max(-1, Math.min(1, block[at] ?? 0))
        minute[filled++] = Math.round(sample * 32_767)
      }
      data.close()
    },
    toWav: (): Blob | null => {
      store()
      const bytes = minutes.reduce((sum, { size }) => sum + size, 0)
      return bytes === 0 ? null : new Blob([wavHeader(bytes, SAMPLE_RATE), ...minutes], { type: 'audio/wav' })
    },
  }
}

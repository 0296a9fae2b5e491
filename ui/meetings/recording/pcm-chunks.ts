import { join, type Samples } from './meeting-dsp'

/** One packet of Opus holds 20 ms. */
export const OPUS_FRAME_SAMPLES = 320
/** 188 ms: the frames of 6016 bytes that the cloud expects. */
export const PCM_CHUNK_SAMPLES = 3008
const MAX_FADE_SAMPLES = 56

/** Cuts the recorded sound into chunks of one length; nothing is lost between them. */
export class ChunkCutter {
  private waiting = new Float32Array()

  constructor(private readonly length: number) {}

  add(samples: Samples): Samples[] {
    this.waiting = join(this.waiting, samples)
    const chunks = []
    let start = 0
    for (; start + this.length <= this.waiting.length; start += this.length) {
      chunks.push(this.waiting.slice(start, start + this.length))
    }
    if (start > 0) this.waiting = this.waiting.slice(start)
    return chunks
  }

  /** What is left at the end: shorter than a chunk, perhaps empty. */
  rest(): Samples {
    const rest = this.waiting
    this.waiting = new Float32Array()
    return rest
  }
}

/**
 * Blends the end of each chunk into the beginning of the next. A blend takes its own length off the recording,
 * which is why a meeting has none.
 */
export class ChunkBlender {
  private end: Samples = new Float32Array()

  constructor(private readonly length: number) {}

  add(chunk: Samples): Samples {
    const overlap = Math.min(this.end.length, chunk.length)
    const before = this.end.slice(0, this.end.length - overlap)
    const blended = chunk.slice()
    for (const [index, former] of this.end.slice(before.length).entries()) {
      const share = 0.5 * (1 - Math.cos((Math.PI * (index + 1)) / (overlap + 1)))
      blended[index] = former * (1 - share) + (chunk[index] ?? 0) * share
    }
    const sound = join(before, blended)
    const kept = Math.max(0, sound.length - this.length)
    this.end = sound.slice(kept)
    return sound.slice(0, kept)
  }

  /** The end of the last chunk, which was kept back to be blended into a next one. */
  rest(): Samples {
    const rest = this.end
    this.end = new Float32Array()
    return rest
  }
}

/** Fills the last frame with silence; the sound before it fades, so that it doesn't end with a click. */
export function fillLastFrame(samples: Samples, length: number): Samples {
  const frame = new Float32Array(length)
  frame.set(samples)
  const fade = Math.min(MAX_FADE_SAMPLES, samples.length)
  for (let step = 1; step <= fade; step++) {
    const index = samples.length - fade + step - 1
    frame[index] = (frame[index] ?? 0) * (1 - Math.sin(((step / fade) * Math.PI) / 2))
  }
  return frame
}

/** Signed 16-bit integers in the byte order of every machine that Chromium runs on. */
export function floatToPcmS16le(samples: Samples): Uint8Array<ArrayBuffer> {
  const integers = Int16Array.from(samples, sample => {
    const limited = Math.max(-1, Math.min(1, sample))
    return limited * (limited < 0 ? 0x8000 : 0x7fff)
  })
  return new Uint8Array(integers.buffer)
}

import { SAMPLE_RATE, WAV_HEADER_BYTES } from '../standins/cloud/speech'

/** How often the loudness is measured: enough to tell where in a speech a moment belongs. */
const STEPS_PER_SECOND = 500
const WINDOW = 2 * STEPS_PER_SECOND

function loudness(wav: Uint8Array): Float64Array {
  const samples = new Int16Array(wav.slice(WAV_HEADER_BYTES).buffer)
  const step = SAMPLE_RATE / STEPS_PER_SECOND
  return Float64Array.from({ length: Math.floor(samples.length / step) }, (_, index) =>
    samples.subarray(index * step, (index + 1) * step).reduce((sum, sample) => sum + Math.abs(sample), 0),
  )
}

/**
 * Finds a recording in the speech that was played to it. Returns for each two seconds of it how far they are shifted
 * against its beginning, in ms: if all are shifted alike, no sound is missing. Pauses are left out.
 */
export function soundOffsets(recording: Uint8Array, speech: Uint8Array): number[] {
  const [recorded, played] = [loudness(recording), loudness(speech)]
  const { position: beginning } = find(recorded.subarray(0, 6 * WINDOW), played)
  const offsets = []
  for (let start = 0; start + WINDOW <= recorded.length; start += WINDOW) {
    const from = Math.max(0, beginning + start - WINDOW / 2)
    const near = played.subarray(from, from + 2 * WINDOW)
    const { position, likeness } = find(recorded.subarray(start, start + WINDOW), near)
    if (likeness > 0.8) offsets.push(((from + position - start - beginning) * 1000) / STEPS_PER_SECOND)
  }
  return offsets
}

/** Where the window correlates best with the whole. */
function find(window: Float64Array, whole: Float64Array): { position: number; likeness: number } {
  const mean = window.reduce((sum, value) => sum + value) / window.length
  const changes = window.map(value => value - mean)
  const length = Math.hypot(...changes)
  let best = { position: 0, likeness: 0 }
  for (let position = 0; position + window.length <= whole.length; position++) {
    let product = 0
    let sum = 0
    let squares = 0
    for (let index = 0; index < window.length; index++) {
      const value = whole[position + index] ?? 0
      product += value * (changes[index] ?? 0)
      sum += value
      squares += value * value
    }
    const likeness = product / (length * Math.sqrt(squares - sum ** 2 / window.length) || 1)
    if (likeness > best.likeness) best = { position, likeness }
  }
  return best
}

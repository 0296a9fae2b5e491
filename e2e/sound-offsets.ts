const WAV_HEADER_BYTES = 44
const SAMPLE_RATE = 16_000
/** How loud it is, so many times a second: enough to tell where in a speech a moment belongs. */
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
 * Finds each two seconds of a recording in the speech that was played to it, and answers how far they are moved, in
 * ms. All the same: nothing is missing between them. Pauses, which could be anywhere, are left out.
 */
export function soundOffsets(recording: Uint8Array, speech: Uint8Array): number[] {
  const [recorded, played] = [loudness(recording), loudness(speech)]
  const offsets = []
  for (let start = 0; start + WINDOW <= recorded.length; start += WINDOW) {
    const { position, likeness } = find(recorded.subarray(start, start + WINDOW), played)
    if (likeness > 0.8) offsets.push(((position - start) * 1000) / STEPS_PER_SECOND)
  }
  return offsets
}

function find(window: Float64Array, whole: Float64Array): { position: number; likeness: number } {
  const length = Math.hypot(...window)
  let best = { position: 0, likeness: 0 }
  for (let position = 0; position + window.length <= whole.length; position++) {
    let product = 0
    let squares = 0
    for (let index = 0; index < window.length; index++) {
      const value = whole[position + index] ?? 0
      product += value * (window[index] ?? 0)
      squares += value * value
    }
    const likeness = product / (length * Math.sqrt(squares) || 1)
    if (likeness > best.likeness) best = { position, likeness }
  }
  return best
}

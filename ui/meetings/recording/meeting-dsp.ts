/** What the meeting cloud hears: 16 kHz, one channel. */
export const MEETING_PCM_SAMPLE_RATE = 16_000

export type Samples = Float32Array<ArrayBuffer>

/** Takes away a constant offset of cheap sound cards; voices begin far above what it removes. */
const DC_WEIGHT = 0.00035
/** How closely the sound follows its source. The cloud's speech recognition is tuned to this soft sound. */
const SMOOTHING = 0.14

/** Turns blocks of any rate into one even stream at 16 kHz. Blocks may have any length; no seam can be heard. */
export class MeetingDsp {
  private mean = 0
  private smoothed = 0
  private readonly resample: (block: Samples) => Samples

  constructor(rate: number) {
    const ratio = rate / MEETING_PCM_SAMPLE_RATE
    const whole = Math.round(ratio)
    if (Math.abs(ratio - whole) >= 0.001) this.resample = interpolator(ratio)
    else this.resample = whole > 1 ? averager(whole) : block => block
  }

  processBlock(block: Samples): Samples {
    return this.resample(block).map(sample => {
      this.mean += DC_WEIGHT * (sample - this.mean)
      this.smoothed += SMOOTHING * (sample - this.mean - this.smoothed)
      return this.smoothed
    })
  }
}

/** From 32, 48 or 96 kHz: each sample is the mean of the `count` it replaces. */
function averager(count: number) {
  let carry = new Float32Array()
  return (block: Samples): Samples => {
    const input = join(carry, block)
    const output = new Float32Array(Math.floor(input.length / count))
    for (let index = 0; index < output.length; index++) {
      let sum = 0
      for (let part = 0; part < count; part++) sum += input[index * count + part] ?? 0
      output[index] = sum / count
    }
    carry = input.slice(output.length * count)
    return output
  }
}

/** From any other rate, 44.1 kHz above all: a curve through the four samples around each new one. */
function interpolator(step: number) {
  let carry = new Float32Array()
  // Runs on across blocks. Starting it again at each block would add samples and clicks.
  let position = 0
  return (block: Samples): Samples => {
    const input = join(carry, block)
    const at = (index: number) => input[Math.max(0, index)] ?? 0
    // The curve needs two samples behind the position.
    const output = new Float32Array(Math.max(0, Math.ceil((input.length - 2 - position) / step)))
    for (let index = 0; index < output.length; index++, position += step) {
      const i = Math.floor(position)
      output[index] = hermiteInterpolate(at(i - 1), at(i), at(i + 1), at(i + 2), position - i)
    }
    const used = Math.min(input.length, Math.max(0, Math.floor(position) - 1))
    position -= used
    carry = input.slice(used)
    return output
  }
}

/** The Catmull-Rom curve between p1 and p2. */
function hermiteInterpolate(p0: number, p1: number, p2: number, p3: number, f: number): number {
  const cubic = -p0 + 3 * p1 - 3 * p2 + p3
  const square = 2 * p0 - 5 * p1 + 4 * p2 - p3
  return 0.5 * (2 * p1 + f * (p2 - p0 + f * (square + f * cubic)))
}

export function join(first: Samples, second: Samples): Samples {
  const joined = new Float32Array(first.length + second.length)
  joined.set(first)
  joined.set(second, first.length)
  return joined
}

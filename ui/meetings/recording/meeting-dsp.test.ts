/*
 * Follows the meeting's sound from blocks of various rates to bytes: resampling, cutting,
 * blending, filling the last frame and conversion to integers. The stages are tested apart, on
 * computed signals whose right result can be counted by hand.
 */
import { expect, test } from 'vitest'
import { MeetingDsp, type Samples } from './meeting-dsp'
import { ChunkBlender, ChunkCutter, fillLastFrame, floatToPcmS16le } from './pcm-chunks'

/** A tone that rises from 100 to 300 Hz within two seconds. */
const sweep = (rate: number): Samples =>
  Float32Array.from({ length: rate * 2 }, (_, index) => {
    const seconds = index / rate
    // The pitch is the slope of the phase, 100 + 100 * seconds, so the factor is 50 and not 100.
    // After two seconds the phase is 200 * 2 = 400 waves.
    return 0.5 * Math.sin(2 * Math.PI * (100 + 50 * seconds) * seconds)
  })

function convert(sound: Samples, rate: number, blockLength: number): number[] {
  // One instance takes all blocks, because the samples left over from a block are carried into the
  // next.
  const dsp = new MeetingDsp(rate)
  const output: number[] = []
  for (let start = 0; start < sound.length; start += blockLength) {
    output.push(...dsp.processBlock(sound.slice(start, start + blockLength)))
  }
  return output
}

test.each([16_000, 32_000, 44_100, 48_000, 96_000])(
  'sound at %i Hz keeps its length and tone, and no block can be heard',
  rate => {
    const whole = convert(sweep(rate), rate, rate * 2)
    expect(Math.abs(whole.length - 32_000)).toBeLessThan(32)
    // 400 waves, each of which crosses zero twice.
    const crossings = whole.filter((sample, index) => sample > 0 !== (whole[index - 1] ?? 0) > 0).length
    expect(Math.abs(crossings - 800)).toBeLessThan(4)
    for (const blockLength of [1, 128, 441, 512]) {
      // Blocks of one sample often give no output at all, and 128 isn't divisible by 3 or 6, so
      // the carry is exercised at 48 and 96 kHz.
      const inBlocks = convert(sweep(rate), rate, blockLength)
      expect(inBlocks.length).toBe(whole.length)
      expect(
        Math.max(...inBlocks.map((sample, index) => Math.abs(sample - (whole[index] ?? 0)))),
      ).toBeLessThan(1e-6)
    }
  },
)

test('chunks hold all sound in order, whatever blocks it comes in', () => {
  const cutter = new ChunkCutter(320)
  const sound = Float32Array.from({ length: 1700 }, (_, index) => index)
  // Blocks of 7, 693 and 1000 samples: less than a chunk, then more than two. The last slice has
  // no end and runs to the end of the sound.
  const chunks = [0, 7, 700].flatMap((start, index, starts) =>
    cutter.add(sound.slice(start, starts[index + 1])),
  )
  expect(chunks.map(chunk => chunk.length)).toEqual([320, 320, 320, 320, 320])
  expect([...chunks, cutter.rest()].flatMap(chunk => [...chunk])).toEqual([...sound])
})

test('blended chunks keep an even sound even, and lose only the blends', () => {
  const blender = new ChunkBlender(192)
  const chunks = [3200, 3200, 100].map(length => blender.add(new Float32Array(length).fill(0.5)))
  const sound = [...chunks, blender.rest()].flatMap(chunk => [...chunk])
  // Each blend overlaps 192 samples. The last chunk has only 100, so it vanishes into the blend
  // and adds nothing.
  expect(sound.length).toBe(3200 + (3200 - 192) + (100 - 100))
  expect(sound.every(sample => Math.abs(sample - 0.5) < 1e-6)).toBe(true)
})

test('the last frame fades into silence', () => {
  const frame = fillLastFrame(new Float32Array(100).fill(1), 320)
  expect(frame.length).toBe(320)
  // Index 99 is the last real sample: the fade must reach zero there, before the filling starts.
  expect([frame[43], frame[99], frame[100]].map(sample => sample?.toFixed(6))).toEqual([
    '1.000000',
    '0.000000',
    '0.000000',
  ])
  expect(frame.every((sample, index) => sample <= (frame[index - 1] ?? 1))).toBe(true)
})

test('samples become little-endian integers within their range', () => {
  const bytes = floatToPcmS16le(Float32Array.of(2, -1, 0.5, -0.00001, NaN))
  const view = new DataView(bytes.buffer)
  // 2 is clamped, 0.5 * 32767 = 16383.5 loses its fraction, and NaN becomes silence.
  expect([0, 2, 4, 6, 8].map(offset => view.getInt16(offset, true))).toEqual([32767, -32768, 16383, 0, 0])
})

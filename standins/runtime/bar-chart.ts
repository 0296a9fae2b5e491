import { PNG } from 'pngjs'

const WIDTH = 640
const HEIGHT = 240
const GAP = 24
const BAR = [0x9f, 0xb6, 0xd8]
const TALLEST = [0x2e, 0x6d, 0xb4]

/** A picture that shows numbers as bars, the largest in a deeper blue. */
export function drawBars(values: readonly number[]): Buffer {
  const image = new PNG({ width: WIDTH, height: HEIGHT })
  image.data.fill(0xff)
  const step = (WIDTH - GAP) / values.length
  const most = Math.max(...values, 1)
  for (const [place, value] of values.entries()) {
    const height = Math.round((value / most) * (HEIGHT - 2 * GAP))
    const left = Math.round(GAP + place * step)
    const right = Math.max(left + 1, Math.round(left + step - Math.min(GAP, step / 3)))
    const color = value === most ? TALLEST : BAR
    for (let y = HEIGHT - GAP - height; y < HEIGHT - GAP; y++)
      for (let x = left; x < right; x++) image.data.set(color, (y * WIDTH + x) * 4)
  }
  return PNG.sync.write(image)
}

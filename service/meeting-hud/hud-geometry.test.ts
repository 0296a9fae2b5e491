import { expect, test } from 'vitest'
import { clampPointToWorkArea, computeDefaultHudPosition, readHudContentSize } from './hud-geometry'

const screen = { x: -1920, y: 0, width: 1920, height: 1040 }

test('the window begins in the middle, above the lower edge, in whole pixels', () => {
  expect(computeDefaultHudPosition({ workArea: screen }, { width: 401, height: 56 })).toEqual({
    x: -1160,
    y: 858,
  })
})

test.each([
  [{ x: 3000, y: 500 }, { x: -728, y: 500 }, 'from a display that is gone'],
  [{ x: -1900, y: 1030 }, { x: -1900, y: 840 }, 'from below the edge'],
  [{ x: -1900, y: 20 }, { x: -1900, y: 20 }, 'not at all where it fits'],
])('moved from %j to %j: %s', (wanted, placed) =>
  expect(clampPointToWorkArea(wanted, { width: 728, height: 200 }, screen)).toEqual(placed),
)

test.each([
  [
    { width: 99.6, height: 39.6 },
    { width: 100, height: 40 },
  ],
  [{ width: 981, height: 40 }, undefined],
  [{ width: 300, height: 39 }, undefined],
  [{ width: 300 }, undefined],
  [undefined, undefined],
])('a page that asks for %j gets %j', (wanted, size) => expect(readHudContentSize(wanted)).toEqual(size))

/*
 * Checks the window's size, its minimum and the choice to maximise for several work areas.
 */
import { expect, test } from 'vitest'
import { resolveWindowSizeConstraints } from './window-size'

// On 1366 × 728 the height is 728 - 16 = 712, and 728 < 840 maximises the window.
test.each([
  [1920, 1040, [1280, 800], [1050, 700], false],
  [1366, 728, [1280, 712], [1050, 700], true],
  [1300, 1000, [1280, 800], [1050, 700], true],
  [800, 600, [800, 584], [800, 584], true],
  [700, 500, [800, 560], [800, 560], true],
])('on %i × %i the window is %j, at least %j, maximised: %s', (width, height, size, min, preferMaximized) =>
  expect(resolveWindowSizeConstraints(width, height)).toEqual({
    width: size[0],
    height: size[1],
    minWidth: min[0],
    minHeight: min[1],
    preferMaximized,
  }),
)

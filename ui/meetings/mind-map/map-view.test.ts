/*
 * Checks the arithmetic of fitting, stepping and wheel zoom with plain numbers, without a page.
 */
import { expect, test } from 'vitest'
import { fitView, MIND_MAP_ZOOM_STEP, originalSize, wheelZoom, zoomBy, type MapView } from './map-view'

const viewport = { width: 848, height: 648 }

test.each([
  [{ width: 1600, height: 300 }, { scale: 0.5, x: 24, y: 249 }, 'a wide map shrinks'],
  [{ width: 400, height: 300 }, { scale: 2, x: 24, y: 24 }, 'a small one grows'],
  [{ width: 10, height: 10 }, { scale: 2.75, x: 410, y: 310 }, 'but not without end'],
  [{ width: 80_000, height: 10 }, { scale: 0.35, x: -13_576, y: 322 }, 'and stays readable'],
])('a map of %j is fitted to %j: %s', (content, expected) => {
  // Less 48 for the toolbar and 48 for the margin, 800 by 600 remain. A map of 1600 by 300 gets
  // min(800 / 1600, 600 / 300) = 0.5, and x is (848 - 800) / 2 = 24.
  const withToolbar = { width: 848, height: 696 }
  expect(fitView(withToolbar, content)).toEqual({ ...expected, fitted: true })
})

test('steps lead from the original size to both ends', () => {
  const clicks = (factor: number) => {
    let view: MapView = originalSize(viewport, viewport)
    // Rounding is for the comparison; the next step uses the exact scale. The eighth would give
    // 3.06 and is cut to 2.75.
    return Array.from({ length: 8 }, () => Math.round((view = zoomBy(view, factor)).scale * 100))
  }
  expect(clicks(MIND_MAP_ZOOM_STEP)).toEqual([115, 132, 152, 175, 201, 231, 266, 275])
  expect(clicks(1 / MIND_MAP_ZOOM_STEP)).toEqual([87, 76, 66, 57, 50, 43, 38, 35])
})

test('a wheel that counts lines zooms like one that counts pixels', () => {
  expect(wheelZoom({ deltaY: 3, deltaMode: 1 })).toBe(wheelZoom({ deltaY: 48, deltaMode: 0 }))
  expect(wheelZoom({ deltaY: -48, deltaMode: 0 })).toBeGreaterThan(1)
})

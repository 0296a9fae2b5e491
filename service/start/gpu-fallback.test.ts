import { expect, test } from 'vitest'
import { afterGpuCrash, keepsCrashing } from './gpu-fallback'

const minute = 60_000
const noon = Date.UTC(2026, 0, 1, 12)

test('two crashes within ten minutes ask for software rendering, for ten minutes', () => {
  const first = afterGpuCrash({}, noon)
  expect(keepsCrashing(first, noon + minute)).toBe(false)

  const second = afterGpuCrash(first, noon + 3 * minute)
  expect(second.recentGpuCrashCount).toBe(2)
  expect(keepsCrashing(second, noon + 12 * minute)).toBe(true)
  expect(keepsCrashing(second, noon + 13 * minute)).toBe(false)

  expect(afterGpuCrash(second, noon + 13 * minute).recentGpuCrashCount).toBe(1)
})

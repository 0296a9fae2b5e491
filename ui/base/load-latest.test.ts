import { expect, test, vi } from 'vitest'
import { loadLatest } from './load-latest'

test('a copy that changes with every request is loaded ever more rarely, until it rests', async () => {
  vi.useFakeTimers()
  let copy = 0
  let hasRest = false
  const load = () => Promise.resolve(hasRest ? copy : ++copy)
  const loading = loadLatest(() => copy, load)
  await vi.advanceTimersByTimeAsync(60_000)
  expect(copy).toBe(17)
  hasRest = true
  await vi.advanceTimersByTimeAsync(5000)
  expect(await loading).toBe(17)
})

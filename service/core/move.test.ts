import { expect, test } from 'vitest'
import { move, patiently } from './move'

test.each<[NodeJS.Platform, string, number, 'moved' | 'refused']>([
  ['win32', 'EPERM', 3, 'moved'],
  ['win32', 'EBUSY', Infinity, 'refused'],
  ['win32', 'ENOENT', 1, 'refused'],
  ['linux', 'EACCES', 1, 'refused'],
])('%s answers %s, %s times at most: the file is %s', async (platform, code, times, outcome) => {
  let refusals = 0
  const rename = () => {
    if (refusals === times) return
    refusals++
    throw Object.assign(new Error(code), { code })
  }
  const moved = move('a', 'b', { platform, rename }).then(
    () => 'moved',
    () => 'refused',
  )
  expect(await moved).toBe(outcome)
  expect(refusals).toBe(times === Infinity ? 20 : times)
})

test.each<[NodeJS.Platform, string]>([
  ['win32', 'whole'],
  ['linux', 'EBUSY'],
])('%s reads a file that another program holds open for a moment: %s', (platform, outcome) => {
  let refusals = 3
  const read = () => {
    if (refusals-- > 0) throw Object.assign(new Error('EBUSY'), { code: 'EBUSY' })
    return 'whole'
  }
  const found = () => {
    try {
      return patiently(read, platform)
    } catch (error) {
      return (error as Error).message
    }
  }
  expect(found()).toBe(outcome)
})

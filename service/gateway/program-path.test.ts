import { expect, test } from 'vitest'
import { prependPathEntry } from './program-path'

test.each([
  ['linux', { PATH: '/usr/bin', HOME: '/h' }, { PATH: '/own:/usr/bin', HOME: '/h' }],
  ['linux', {}, { PATH: '/own' }],
  ['win32', { PATH: 'B', Path: 'A' }, { Path: '/own;A' }],
  ['win32', { path: 'C' }, { path: '/own;C' }],
] as const)('on %s, %o becomes %o', (platform, env, expected) => {
  expect(prependPathEntry(env, '/own', platform)).toEqual(expected)
})

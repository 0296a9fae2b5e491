/*
 * Checks where folders end up in PATH: one given folder in front, and the common program folders
 * where the platform wants them.
 */
import { expect, test, vi } from 'vitest'
import { prependPathEntry, withBundledPrograms } from './program-path'

test.each([
  ['linux', { PATH: '/usr/bin', HOME: '/h' }, { PATH: '/own:/usr/bin', HOME: '/h' }],
  ['linux', {}, { PATH: '/own' }],
  ['win32', { PATH: 'B', Path: 'A' }, { Path: '/own;A' }],
  ['win32', { path: 'C' }, { path: '/own;C' }],
] as const)('on %s, %o becomes %o', (platform, env, expected) => {
  // Where Windows has both PATH and Path, Path wins and the other's value B is dropped.
  expect(prependPathEntry(env, '/own', platform)).toEqual(expected)
})

const HOMEBREW = '/opt/homebrew/bin:/opt/homebrew/sbin'

test.each([
  ['darwin', '/usr/bin:/bin', `${HOMEBREW}:/usr/local/bin:/usr/local/sbin:/usr/bin:/bin`],
  ['darwin', '/usr/bin:/usr/local/bin:/bin', `${HOMEBREW}:/usr/local/sbin:/usr/bin:/usr/local/bin:/bin`],
  ['darwin', '/my/bin', `/my/bin:${HOMEBREW}:/usr/local/bin:/usr/local/sbin:/usr/bin:/bin`],
  ['linux', '/usr/bin:/bin', `/usr/bin:/bin:${HOMEBREW}:/usr/local/bin:/usr/local/sbin`],
] as const)('on %s, agents with the path %s look for programs in %s', (platform, path, expected) => {
  // On darwin the missing folders go before /usr/bin. The path /my/bin lacks that one too, so all
  // six are appended.
  vi.stubEnv('PATH', path)
  // Programs that come with this build stand before them.
  expect(withBundledPrograms(platform).PATH).toMatch(new RegExp(`${expected}$`))
})

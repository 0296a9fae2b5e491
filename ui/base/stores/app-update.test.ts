import { expect, test } from 'vitest'
import { readUpdate, type Computer } from './app-update'

const WINDOWS: Computer = { platform: 'win32', architecture: 'X86_64' }
const SHA = 'a'.repeat(64)
const MD5 = 'b'.repeat(32)
const entry = (changes: object) => ({
  platform: 'WINDOWS',
  architecture: 'X86_64',
  hasUpdate: true,
  targetVersion: '1.3.0',
  downloadUrl: 'https://cloud.test/package',
  sha256: SHA,
  ...changes,
})
const found = (platforms: unknown, computer = WINDOWS) => readUpdate({ platforms }, '1.2.0', computer)

test.each<[string, object[], string]>([
  ['this processor’s, wherever it stands', [{ architecture: 'ALL' }, {}], '1'],
  [
    'the last for all processors',
    [{ architecture: 'all' }, { architecture: null }, { architecture: 'ALL' }],
    '2',
  ],
  [
    'the first that names no processor',
    [{ architecture: 'ARM64' }, { architecture: '' }, { architecture: null }],
    '1',
  ],
  ['one of this system, under any of its names', [{ platform: 'LINUX' }, { platform: 'win32' }], '1'],
])('the package is %s', (_which, entries, url) => {
  expect(found(entries.map((changes, index) => entry({ ...changes, downloadUrl: `${index}` })))?.url).toBe(
    url,
  )
})

test.each([
  [
    { sha256: null, md5: MD5, fileSize: '2048' },
    { digest: MD5, size: 2048 },
  ],
  [
    { releaseTime: 'soon', description: 7 },
    { digest: SHA, description: '', size: 0 },
  ],
  [{ releaseTime: Date.UTC(2026, 11, 29) }, { releasedAt: new Date('2026-12-29') }],
  [{}, { filename: 'Kelvane-1.3.0-win-x64.exe' }],
])('an entry with %j is read', (changes, update) => {
  expect(found([entry(changes)])).toMatchObject(update)
})

test.each([
  ['nothing', undefined],
  ['no list', 'soon'],
  ['odd entries', [null, 7, []]],
  ['the running version', [entry({ targetVersion: '1.2.0' })]],
  ['a version that isn’t newer', [entry({ hasUpdate: false })]],
  ['no address', [entry({ downloadUrl: '' })]],
  ['no digest to check the package with', [entry({ sha256: 'none' })]],
])('there is no update in an answer with %s', (_what, platforms) => {
  expect(found(platforms)).toBeUndefined()
})

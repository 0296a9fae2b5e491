import { expect, test } from 'vitest'
import { resolveUsbXuLibraryPath } from './library-search'

const place = { folder: '/app/code/dist-electron/main', resourcesPath: '/app' }
const windows = { ...place, platform: 'win32', arch: 'x64' } as const
const mac = { ...place, platform: 'darwin', arch: 'x64' } as const

test.each([
  [
    windows,
    ['libs/win/dllusbxu_sn.dll', 'dllusbxu.dll'],
    'libs/win/dllusbxu_sn.dll',
    'a folder for libraries',
  ],
  [windows, ['dllusbxu_sn.dll', 'code/libs/win/dllusbxu.dll'], 'dllusbxu_sn.dll', 'the resources folder'],
  [
    mac,
    ['resources/libs/mac_arm64/libxu.dylib', 'code/libs/mac_x64/libxu.dylib'],
    'code/libs/mac_x64/libxu.dylib',
    "the processor's own library",
  ],
  [mac, ['libs/mac_arm64/libxu.dylib'], 'libs/mac_arm64/libxu.dylib', 'the other processor rather than none'],
  [
    { ...mac, arch: 'arm64' },
    ['libs/mac_x64/libxu.dylib'],
    undefined,
    'none rather than one for an Intel Mac',
  ],
  [
    { ...place, platform: 'linux', arch: 'x64' } as const,
    ['dllusbxu.dll', 'libs/win/dllusbxu.dll'],
    undefined,
    'none on Linux',
  ],
])('%o with %j loads %s: it prefers %s', (where, files, expected, _preference) => {
  const found = resolveUsbXuLibraryPath(where, path => files.includes(String(path).replace('/app/', '')))
  expect(found).toBe(expected && `/app/${expected}`)
})

import { execFileSync } from 'node:child_process'
import { constants, mkdtempSync, readFileSync, rmSync, statSync, symlinkSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test, vi } from 'vitest'
import { hasOwnFile, withOwnFile } from './shared-folder'

const folder = mkdtempSync(join(tmpdir(), 'shared-'))
afterAll(() => rmSync(folder, { recursive: true }))

const append = (path: string) =>
  withOwnFile(path, constants.O_WRONLY | constants.O_APPEND | constants.O_CREAT, file =>
    writeFileSync(file, 'ours'),
  )
const read = (path: string) => withOwnFile(path, constants.O_RDONLY, file => readFileSync(file, 'utf8'))

test.skipIf(process.platform === 'win32')(
  'what another user has put under our file’s name is left alone',
  () => {
    const [own, pipe, link] = ['own', 'pipe', 'link'].map(name => join(folder, name)) as [
      string,
      string,
      string,
    ]
    append(own)
    expect(read(own)).toBe('ours')
    expect(statSync(own).mode & 0o777).toBe(0o600)

    execFileSync('mkfifo', [pipe])
    symlinkSync(own, link)
    for (const trap of [pipe, link]) {
      expect(() => read(trap)).toThrow(/ELOOP|no file of this user/)
      expect(() => append(trap)).toThrow(/ELOOP|ENXIO/)
      expect(hasOwnFile(trap)).toBe(false)
    }

    const me = vi.spyOn(process, 'getuid').mockReturnValue(-2)
    expect(() => read(own)).toThrow('is no file of this user')
    expect(() => append(own)).toThrow('is no file of this user')
    expect(hasOwnFile(own)).toBe(false)
    me.mockRestore()
    expect(read(own)).toBe('ours')
    expect(hasOwnFile(own)).toBe(true)
  },
)

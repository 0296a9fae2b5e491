import { readFileSync, writeFileSync } from 'node:fs'
import { expect, test, vi } from 'vitest'
import { useTestFolder } from './test-folder'
import { ensureWindowsConsoleUtf8 } from './windows-console'

const folder = useTestFolder()

test.skipIf(process.platform === 'win32')(
  'where Windows’ own library can’t be called, a command switches the console each time',
  () => {
    const interpreter = folder.at('cmd.exe')
    writeFileSync(interpreter, '#!/bin/sh\necho "$@" >> "$0.log"', { mode: 0o755 })
    vi.stubEnv('comspec', interpreter)
    const platform = vi.spyOn(process, 'platform', 'get').mockReturnValue('win32')
    ensureWindowsConsoleUtf8()
    ensureWindowsConsoleUtf8()
    platform.mockRestore()
    expect(readFileSync(`${interpreter}.log`, 'utf8')).toMatch(/^(.*chcp 65001.*\n){2}$/)
  },
)

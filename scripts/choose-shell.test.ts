import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { expect, test, vi } from 'vitest'

test.each([
  ['.shell', 'own'],
  ['.kelvane-shell/keychain', 'a key of our own shell'],
])('a trial with %s stays in our own shell, which alone can read its secrets', async (name, content) => {
  vi.stubEnv('DISPLAY', ':1') // with a display, Electron would be fetched
  const { chooseShell } = await import('./choose-shell')
  const home = mkdtempSync(join(tmpdir(), 'trial-'))
  mkdirSync(dirname(join(home, name)), { recursive: true })
  writeFileSync(join(home, name), content)
  expect(await chooseShell(join(home, '.shell'))).toEqual({ because: 'this trial began in it' })
  rmSync(home, { recursive: true })
})

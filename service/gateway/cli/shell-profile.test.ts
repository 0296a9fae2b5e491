import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { ensureLocalBinInPath } from './shell-profile'

let home: string
beforeEach(() => (home = mkdtempSync(join(tmpdir(), 'profile-'))))
afterEach(() => rmSync(home, { recursive: true }))

const BLOCK = '\n# Added by Kelvane\nexport PATH="$HOME/.local/bin:$PATH"\n'

test.each([
  ['/bin/bash', '.bashrc', 'alias ll=ls\n', `alias ll=ls\n${BLOCK}`],
  [undefined, '.zshrc', '', BLOCK],
  [
    '/usr/bin/fish',
    '.config/fish/config.fish',
    '',
    '\n# Added by Kelvane\nfish_add_path "$HOME/.local/bin"\n',
  ],
  ['/bin/zsh', '.zshrc', '# not ~/.local/bin\n', '# not ~/.local/bin\n'],
])('with the shell %s, %s gains what is missing', async (shell, profile, before, after) => {
  const path = join(home, profile)
  mkdirSync(dirname(path), { recursive: true })
  writeFileSync(path, before)
  await ensureLocalBinInPath(home, { SHELL: shell, PATH: '/usr/bin' })
  await ensureLocalBinInPath(home, { SHELL: shell, PATH: `/usr/bin:${home}/.local/bin` })
  expect(readFileSync(path, 'utf8')).toBe(after)
})

test('a profile that can’t be written is no reason to fail', async () => {
  mkdirSync(join(home, '.bashrc'))
  await expect(ensureLocalBinInPath(home, { SHELL: 'bash' })).resolves.toBeUndefined()
})

import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'
import { expect, test } from 'vitest'
import { ensureLocalBinInPath } from './shell-profile'
import { useTestFolder } from '../../core/test-folder'

const home = useTestFolder()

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
])('with the shell %s, %s gets the PATH line if it has none', async (shell, profile, before, after) => {
  const path = home.at(profile)
  mkdirSync(dirname(path), { recursive: true })
  writeFileSync(path, before)
  await ensureLocalBinInPath(home.at(), { SHELL: shell, PATH: '/usr/bin' })
  await ensureLocalBinInPath(home.at(), { SHELL: shell, PATH: `/usr/bin:${home.at()}/.local/bin` })
  expect(readFileSync(path, 'utf8')).toBe(after)
})

test('a profile that can’t be written is no reason to fail', async () => {
  mkdirSync(home.at('.bashrc'))
  await expect(ensureLocalBinInPath(home.at(), { SHELL: 'bash' })).resolves.toBeUndefined()
})

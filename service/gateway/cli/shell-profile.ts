import { appendFile, readFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { logger } from '../../core/logger'
import { getCliTargetPath } from './cli-paths'

const EXPORT = 'export PATH="$HOME/.local/bin:$PATH"'
const BASH = { profile: '.bashrc', line: EXPORT }
const OTHER_SHELLS = [
  { name: 'zsh', profile: '.zshrc', line: EXPORT },
  { name: 'fish', profile: '.config/fish/config.fish', line: 'fish_add_path "$HOME/.local/bin"' },
]

/** Adds the command-line tool's folder to PATH in the profile of the user's shell; the rest of the profile stays. */
export async function ensureLocalBinInPath(home: string, env = process.env): Promise<void> {
  if (env.PATH?.split(':').includes(dirname(getCliTargetPath(home)))) return
  const shell = env.SHELL ?? '/bin/zsh'
  const { profile, line } = OTHER_SHELLS.find(({ name }) => shell.includes(name)) ?? BASH
  const path = join(home, profile)
  const text = await readFile(path, 'utf8').catch(() => '')
  if (text.includes('.local/bin')) return
  try {
    await appendFile(path, `\n# Added by Kelvane\n${line}\n`)
    logger.info(`Added ~/.local/bin to PATH in ${path}`)
  } catch (error) {
    logger.warn('Failed to add ~/.local/bin to PATH:', error)
  }
}

import { existsSync } from 'node:fs'
import { delimiter, dirname, join } from 'node:path'
import { runCommand, type CommandOptions, type CommandResult } from '../core/run-command'
import { runScript } from '../core/run-script'
import { findOnPath } from './program-path'

/** Where npm is installed. Applications started from the desktop have a shorter PATH than a terminal. */
const COMMON_BIN_DIRS = [
  '/opt/homebrew/bin',
  '/opt/homebrew/sbin',
  '/usr/local/bin',
  '/usr/local/sbin',
  '/usr/bin',
  '/bin',
]

interface Npm {
  /** Its program file, or its name where none is found. */
  npm: string
  start: (args: string[], options: CommandOptions) => Promise<CommandResult>
}

/** The npm that the user has installed. */
export function findNpm(run = runCommand, platform = process.platform): Npm {
  if (platform === 'win32') {
    // On Windows npm is a batch file around this script. Our own engine runs the script without an installed Node.js.
    const npm = findOnPath('npm', process.env, platform) ?? 'npm'
    const script = join(dirname(npm), 'node_modules', 'npm', 'bin', 'npm-cli.js')
    if (existsSync(script)) return { npm, start: (args, options) => runScript(script, args, options, run) }
    // Some version managers have a program of their own in the place of npm, without that script.
    return { npm, start: (args, options) => run(npm, args, options) }
  }
  const path = [...new Set([...(process.env.PATH ?? '').split(delimiter), ...COMMON_BIN_DIRS])]
  const env = { ...process.env, PATH: path.filter(Boolean).join(delimiter) }
  const npm = findOnPath('npm', env) ?? 'npm'
  return { npm, start: (args, options) => run(npm, args, { ...options, env }) }
}

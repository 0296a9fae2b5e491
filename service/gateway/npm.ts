import { existsSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { runCommand, type CommandOptions, type CommandResult } from '../core/run-command'
import { runScript } from '../core/run-script'
import { findOnPath, withCommonPrograms } from './program-path'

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
  const env = withCommonPrograms(platform)
  const npm = findOnPath('npm', env) ?? 'npm'
  return { npm, start: (args, options) => run(npm, args, { ...options, env }) }
}

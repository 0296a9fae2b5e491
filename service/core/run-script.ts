import { app } from 'electron'
import { existsSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { quitSignal } from './quitting'
import { runCommand, type CommandOptions, type CommandResult } from './run-command'

/** Makes the application's program file run a script instead of the application. */
export const AS_NODE = 'ELECTRON_RUN_AS_NODE'

/**
 * Runs a script with the application's own engine, so that users need no Node.js, and ends it when the application
 * quits. Raises when the script can't be started.
 */
export async function runScript(
  script: string,
  args: readonly string[],
  { env = process.env, signal, ...options }: CommandOptions,
  run = runCommand,
): Promise<CommandResult> {
  return await run(getNodeProgram(), [script, ...args], {
    ...options,
    env: { ...env, [AS_NODE]: '1' },
    signal: AbortSignal.any([quitSignal, ...(signal ? [signal] : [])]),
  })
}

function getNodeProgram(): string {
  if (!app.isPackaged || process.platform !== 'darwin') return process.execPath
  // The application's main program file would show a second icon in the Dock.
  const helper = `${app.name} Helper`
  const path = join(dirname(process.execPath), `../Frameworks/${helper}.app/Contents/MacOS/${helper}`)
  return existsSync(path) ? path : process.execPath
}

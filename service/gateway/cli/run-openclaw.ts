import { app } from 'electron'
import { existsSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { quitSignal } from '../../core/quitting'
import { runCommand, type CommandOptions, type CommandResult } from '../../core/run-command'
import { getOpenClawDir, getOpenClawEntryPath } from '../../runtime-files/folders'

/** Makes the application's program file run a script instead of the application. */
export const AS_NODE = 'ELECTRON_RUN_AS_NODE'

/**
 * Runs the agent runtime's command-line tool with the application's own engine: users need no Node.js.
 * It never outlives the application. Raises when it can't be started.
 */
export async function runOpenClaw(
  args: string[],
  { env = process.env, signal, ...options }: CommandOptions,
  folder = getOpenClawDir(),
): Promise<CommandResult> {
  const entry = getOpenClawEntryPath(folder)
  if (!existsSync(entry)) throw new Error(`OpenClaw entry script not found at ${entry}`)
  return await runCommand(getNodeExecForCli(), [entry, ...args], {
    cwd: folder,
    ...options,
    env: { ...env, OPENCLAW_NO_RESPAWN: '1', [AS_NODE]: '1' },
    signal: AbortSignal.any([quitSignal, ...(signal ? [signal] : [])]),
  })
}

function getNodeExecForCli(): string {
  if (!app.isPackaged || process.platform !== 'darwin') return process.execPath
  // The application itself would show a second icon in the Dock.
  const helper = `${app.name} Helper`
  const path = join(dirname(process.execPath), `../Frameworks/${helper}.app/Contents/MacOS/${helper}`)
  return existsSync(path) ? path : process.execPath
}

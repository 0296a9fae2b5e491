import { app } from 'electron'
import { existsSync } from 'node:fs'
import { dirname, join } from 'node:path'

/** Makes the application's program file run a script instead of the application. */
export const AS_NODE = 'ELECTRON_RUN_AS_NODE'

/** The program that runs the agent runtime's scripts: users need no Node.js of their own. */
export function getNodeExecForCli(platform = process.platform): string {
  if (!app.isPackaged || platform !== 'darwin') return process.execPath
  // The application itself would show a second icon in the Dock.
  const helper = `${app.name} Helper`
  const path = join(
    dirname(process.execPath),
    '..',
    'Frameworks',
    `${helper}.app`,
    'Contents',
    'MacOS',
    helper,
  )
  return existsSync(path) ? path : process.execPath
}

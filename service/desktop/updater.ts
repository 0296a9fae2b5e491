import { app } from 'electron'
import { handle } from '../core/request-channel'

/** Says what is installed. Updates can't be fetched yet. */
export function registerUpdateHandlers(): void {
  handle('update:version', () => app.getVersion())
  handle('system:getArchitecture', () => process.arch)
}

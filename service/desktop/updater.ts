import { app, type BrowserWindow } from 'electron'
import { handle } from '../core/request-channel'

/** Installs updates. It can't fetch any yet. */
export const appUpdater = {}

export function registerUpdateHandlers(_updater: typeof appUpdater, _window: BrowserWindow): void {
  handle('update:version', () => app.getVersion())
  handle('system:getArchitecture', () => process.arch)
}

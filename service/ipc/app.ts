import { app } from 'electron'
import { handle } from '../core/request-channel'
import type { Actions } from './unified-actions'

export const appActions: Actions = {
  version: () => app.getVersion(),
  name: () => app.getName(),
  platform: () => process.platform,
}

export function registerAppHandlers(): void {
  handle('app:version', () => app.getVersion())
  handle('app:name', () => app.getName())
  handle('app:getPath', name => app.getPath(name as Parameters<typeof app.getPath>[0]))
  handle('app:platform', () => process.platform)
  handle('app:quit', () => app.quit())
  handle('app:relaunch', () => {
    app.relaunch()
    app.quit()
  })
}

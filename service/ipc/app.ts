import { app } from 'electron'
import { handle } from '../core/request-channel'
import { relaunch } from '../desktop/app-image'
import { endAudioProcess } from '../desktop/audio-process'
import { registerOperations, type Doors } from './operations'

export function registerAppHandlers({ actions }: Doors): void {
  registerOperations(actions, {
    'app:version': { run: () => app.getVersion() },
    'app:name': { run: () => app.getName() },
    'app:platform': { run: () => process.platform },
  })
  handle('app:getPath', name => app.getPath(name as Parameters<typeof app.getPath>[0]))
  handle('app:quit', () => app.quit())
  handle('app:relaunch', relaunch)
  handle('app:endAudioProcess', endAudioProcess)
}

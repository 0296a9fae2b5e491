/**
 * Shows Electron's pages the stand-in of the meeting kit as the camera that the kit is, too. Electron loads this file
 * into the service process, which has every page load it before its own scripts.
 */
import { app, contextBridge, session } from 'electron'
import { kitStandin } from './kit-standin'
import { showKitCamera } from './page/native'

if (process.type === 'browser') {
  app.once('ready', () =>
    session.defaultSession.registerPreloadScript({ type: 'frame', filePath: __filename }),
  )
} else {
  contextBridge.executeInMainWorld({ func: showKitCamera, args: [() => kitStandin()?.cameras() ?? []] })
}

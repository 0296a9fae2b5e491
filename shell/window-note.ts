/** Notes that Electron has shown a window: then it works on this computer, and a trial stays in it. */
import { app } from 'electron'
import { writeFileSync } from 'node:fs'

app.once('browser-window-created', () => writeFileSync(process.env['KELVANE_WINDOW_NOTE'] ?? '', 'electron'))

/** Ends the application in Electron with `npm start`, which closes its channel when somebody stops it. */
import { app } from 'electron'

process.once('disconnect', () => app.quit())

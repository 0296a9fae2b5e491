/** Ends the application in Electron with `npm start`, which closes its channel when somebody stops it. */
import { app } from 'electron'
import { hearParentLeave } from './process-calls'

hearParentLeave(() => app.quit())

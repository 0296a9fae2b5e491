/**
 * Keeps a trial in Electron away from the installed application's settings and session. macOS and Windows don't look at
 * the environment for the folder of a program's data, so the trial's home folder alone doesn't move it.
 */
import { app } from 'electron'
import { homedir } from 'node:os'
import { join } from 'node:path'

app.setPath('userData', join(homedir(), 'profile'))

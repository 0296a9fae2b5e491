/**
 * Keeps a trial in Electron away from the installed application's settings and session. macOS and Windows don't look at
 * the environment for the folder of a program's data, so the trial's home folder alone doesn't move it.
 */
import { app } from 'electron'
import { mkdirSync } from 'node:fs'
import { homedir } from 'node:os'
import { join } from 'node:path'

const folder = join(homedir(), 'profile')
// Electron refuses a folder that isn't there.
mkdirSync(folder, { recursive: true })
app.setPath('userData', folder)

import { homedir } from 'node:os'
import { join } from 'node:path'

/** Where the user's shell finds the command-line tool: a link to the launcher. */
export const getCliTargetPath = (home = homedir()): string => join(home, '.local', 'bin', 'openclaw')

/** Starts the tool from outside. Only an installed application has it there. */
export const getPackagedCliWrapperPath = (platform = process.platform): string =>
  join(process.resourcesPath, 'cli', platform === 'win32' ? 'openclaw.cmd' : 'openclaw')

import { homedir } from 'node:os'
import { join } from 'node:path'

/** Where the user's shell finds the command-line tool: a link to the launcher. */
export const getCliTargetPath = (home = homedir()): string => join(home, '.local', 'bin', 'openclaw')

/** The launcher that starts the tool from a terminal. Only an installed application has one. */
export const getPackagedCliWrapperPath = (platform = process.platform): string =>
  join(process.resourcesPath, 'cli', platform === 'win32' ? 'openclaw.cmd' : 'openclaw')

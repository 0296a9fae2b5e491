import { app } from 'electron'
import { accessSync, constants, existsSync, statSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { APPLICATION_FOLDER } from '../core/folders'

/** The folder of programs that come with the application, such as uv. Not every build has it. */
export function getBundledBinPath(): string {
  return app.isPackaged
    ? join(process.resourcesPath, 'bin')
    : join(APPLICATION_FOLDER, 'resources', 'bin', `${process.platform}-${process.arch}`)
}

/** Where people install programs. Applications started from the desktop have a shorter PATH than a terminal. */
const COMMON_BIN_DIRS = [
  '/opt/homebrew/bin',
  '/opt/homebrew/sbin',
  '/usr/local/bin',
  '/usr/local/sbin',
  '/usr/bin',
  '/bin',
]

/** The environment for the agent runtime's processes: they find our programs before all others. */
export function withBundledPrograms(platform = process.platform): NodeJS.ProcessEnv {
  // Apple's git and python3 may be stubs that only offer to install developer tools.
  const env = withCommonPrograms(platform, platform === 'darwin' ? '/usr/bin' : undefined)
  const folder = getBundledBinPath()
  return existsSync(folder) ? prependPathEntry(env, folder) : env
}

/**
 * This process's environment, in which programs such as git and node are found as in a terminal. The folders that PATH
 * lacks go before `next`, or to the end.
 */
export function withCommonPrograms(platform = process.platform, next?: string): NodeJS.ProcessEnv {
  if (platform === 'win32') return process.env
  const path = [...new Set((process.env.PATH ?? '').split(delimiter).filter(Boolean))]
  const missing = COMMON_BIN_DIRS.filter(folder => !path.includes(folder))
  const place = next ? path.indexOf(next) : -1
  path.splice(place < 0 ? path.length : place, 0, ...missing)
  return { ...process.env, PATH: path.join(delimiter) }
}

/**
 * Puts a folder in front of PATH. Windows writes that name in any case, and a copy of the environment may hold it in
 * several; only one is kept.
 */
export function prependPathEntry(
  env: NodeJS.ProcessEnv,
  folder: string,
  platform = process.platform,
): NodeJS.ProcessEnv {
  const found = Object.keys(env).filter(name => name.toLowerCase() === 'path')
  const usual = platform === 'win32' ? ['Path', 'PATH'] : ['PATH']
  const name = [...usual, ...found].find(one => found.includes(one)) ?? usual[0] ?? 'PATH'
  const others = Object.entries(env).filter(([other]) => !found.includes(other))
  const path = [folder, env[name]].filter(Boolean).join(platform === 'win32' ? ';' : ':')
  return { ...Object.fromEntries(others), [name]: path }
}

/** The path of the program that this name starts in a terminal. */
export function findOnPath(
  name: string,
  env = withCommonPrograms(),
  platform = process.platform,
): string | undefined {
  const endings = platform === 'win32' ? (env.PATHEXT ?? '.EXE;.CMD').split(';') : ['']
  const folders = (env.PATH ?? '').split(delimiter)
  return folders.flatMap(folder => endings.map(ending => join(folder, name + ending))).find(isProgram)
}

function isProgram(path: string): boolean {
  try {
    accessSync(path, constants.X_OK)
    return statSync(path).isFile()
  } catch {
    return false
  }
}

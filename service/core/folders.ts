import { app } from 'electron'
import { existsSync, mkdirSync, readFileSync, realpathSync } from 'node:fs'
import { homedir } from 'node:os'
import { join } from 'node:path'
import { logger } from './logger'

/** The service process runs from one flat folder, two levels below the application's own. */
export const APPLICATION_FOLDER = join(import.meta.dirname, '..', '..')

export interface OpenClawPackageStatus {
  packageExists: boolean
  isBuilt: boolean
  entryPath: string
  dir: string
  version?: string
}

/** The agent runtime's configuration and data. */
export function getOpenClawConfigDir(): string {
  return join(homedir(), '.openclaw')
}

export function getOpenClawSkillsDir(): string {
  return join(getOpenClawConfigDir(), 'skills')
}

/** The application's own folder in the user's home. */
export function getTernWickConfigDir(): string {
  return join(homedir(), '.tern-wick')
}

export function getResourcesDir(): string {
  return join(installedOr(APPLICATION_FOLDER), 'resources')
}

export function getIconsDir(): string {
  return join(getResourcesDir(), 'icons')
}

/** The agent runtime's installed package. */
export function getOpenClawDir(): string {
  return join(installedOr(packagesFolder()), 'openclaw')
}

/** As `getOpenClawDir`, with symbolic links resolved where that is possible. */
export function getOpenClawResolvedDir(dir = getOpenClawDir()): string {
  try {
    return realpathSync(dir)
  } catch {
    return dir
  }
}

export function getOpenClawEntryPath(dir = getOpenClawDir()): string {
  return join(dir, 'openclaw.mjs')
}

export function getClawHubCliEntryPath(): string {
  return join(packagesFolder(), 'clawhub', 'bin', 'clawdhub.js')
}

export function getClawHubCliBinPath(): string {
  return join(packagesFolder(), '.bin', process.platform === 'win32' ? 'clawhub.cmd' : 'clawhub')
}

export function isOpenClawPresent(dir = getOpenClawDir()): boolean {
  return existsSync(join(dir, 'package.json'))
}

export function getOpenClawStatus(dir = getOpenClawDir()): OpenClawPackageStatus {
  const version = readVersion(join(dir, 'package.json'))
  const status = {
    packageExists: isOpenClawPresent(dir),
    isBuilt: existsSync(join(dir, 'dist')),
    entryPath: getOpenClawEntryPath(dir),
    dir,
    ...(version === undefined ? {} : { version }),
  }
  logger.info('OpenClaw status:', status)
  return status
}

/** Replaces a leading "~" by the user's home. */
export function expandPath(path: string): string {
  return path.startsWith('~') ? homedir() + path.slice(1) : path
}

export function ensureDir(folder: string): void {
  mkdirSync(folder, { recursive: true })
}

function packagesFolder(): string {
  return join(APPLICATION_FOLDER, 'node_modules')
}

/** An installed application keeps its resources beside the program, a source tree in itself. */
function installedOr(sourceFolder: string): string {
  return app.isPackaged ? process.resourcesPath : sourceFolder
}

function readVersion(packageFile: string): string | undefined {
  try {
    return (JSON.parse(readFileSync(packageFile, 'utf8')) as { version?: string }).version
  } catch {
    return undefined
  }
}

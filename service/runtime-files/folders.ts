import { app } from 'electron'
import { existsSync, readFileSync, realpathSync } from 'node:fs'
import { homedir } from 'node:os'
import { join } from 'node:path'
import type { OpenClawStatus } from '#contract/openclaw-status'
import { APPLICATION_FOLDER } from '../core/folders'
import { parseJsonObject } from '../core/json-object'
import { logger } from '../core/logger'

/** The agent runtime's configuration and data. */
export function getOpenClawConfigDir(): string {
  return join(homedir(), '.openclaw')
}

export function getOpenClawSkillsDir(): string {
  return join(getOpenClawConfigDir(), 'skills')
}

/** Where the main agent works. */
export function getMainWorkspaceDir(): string {
  return join(getOpenClawConfigDir(), 'workspace')
}

/** The agent runtime's installed package. */
export function getOpenClawDir(): string {
  return join(app.isPackaged ? process.resourcesPath : packagesFolder(), 'openclaw')
}

/** As `getOpenClawDir`, with symbolic links resolved where that is possible. */
export function getOpenClawResolvedDir(): string {
  const dir = getOpenClawDir()
  try {
    return realpathSync(dir)
  } catch {
    return dir
  }
}

export function getOpenClawEntryPath(dir = getOpenClawDir()): string {
  return join(dir, 'openclaw.mjs')
}

/** The channel plugins that come with the application, each in a folder of its own. */
export function getBundledPluginsDir(): string {
  return app.isPackaged
    ? join(process.resourcesPath, 'openclaw-plugins')
    : join(sourceFolder(), 'build', 'openclaw-plugins')
}

export function getClawHubCliEntryPath(): string {
  return join(app.isPackaged ? process.resourcesPath : packagesFolder(), 'clawhub', 'bin', 'clawdhub.js')
}

export function getClawHubCliBinPath(): string {
  return join(packagesFolder(), '.bin', process.platform === 'win32' ? 'clawhub.cmd' : 'clawhub')
}

export function isOpenClawPresent(dir = getOpenClawDir()): boolean {
  return existsSync(join(dir, 'package.json'))
}

export function getOpenClawStatus(dir = getOpenClawDir()): OpenClawStatus {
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

function packagesFolder(): string {
  return join(sourceFolder(), 'node_modules')
}

/** The folder whose `node_modules` holds the runtime. Developers name another one to try out other packages. */
function sourceFolder(): string {
  return (!app.isPackaged && process.env.TERNWICK_REPO_ROOT) || APPLICATION_FOLDER
}

function readVersion(packageFile: string): string | undefined {
  try {
    const version = parseJsonObject(readFileSync(packageFile, 'utf8'))?.version
    return typeof version === 'string' ? version : undefined
  } catch {
    return undefined
  }
}

import { app } from 'electron'
import { accessSync, constants, existsSync, statSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { logger } from '../../core/logger'
import { getBundledBinPath } from '../program-path'

interface UvProgram {
  bin: string
  source: 'bundled' | 'path' | 'bundled-fallback'
}

/** The program that runs the agent runtime's Python tools; its bare name where none is found. */
export function resolveUvCommand(): string {
  return findUv()?.bin ?? 'uv'
}

export function bundledUvPath(): string {
  return join(getBundledBinPath(), process.platform === 'win32' ? 'uv.exe' : 'uv')
}

/** An installed application prefers the uv that came with it, a source tree the developer's own. */
export function findUv(
  isPackaged = app.isPackaged,
  bundled = bundledUvPath(),
  env = process.env,
): UvProgram | undefined {
  const hasBundled = existsSync(bundled)
  if (isPackaged && hasBundled) return { bin: bundled, source: 'bundled' }
  if (isPackaged) logger.warn(`Bundled uv binary not found at ${bundled}, falling back to system PATH`)
  const installed = findOnPath('uv', env)
  if (installed) return { bin: installed, source: 'path' }
  return hasBundled ? { bin: bundled, source: 'bundled-fallback' } : undefined
}

function findOnPath(name: string, env: NodeJS.ProcessEnv): string | undefined {
  const endings = process.platform === 'win32' ? (env.PATHEXT ?? '.EXE;.CMD').split(';') : ['']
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

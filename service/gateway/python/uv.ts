import { app } from 'electron'
import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { logger } from '../../core/logger'
import { findOnPath, getBundledBinPath } from '../program-path'

interface UvProgram {
  bin: string
  source: 'bundled' | 'path' | 'bundled-fallback'
}

/** The path of uv, which runs the agent runtime's Python tools, or just "uv" when it isn't found. */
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
  env?: NodeJS.ProcessEnv,
): UvProgram | undefined {
  const hasBundled = existsSync(bundled)
  if (isPackaged && hasBundled) return { bin: bundled, source: 'bundled' }
  if (isPackaged) logger.warn(`Bundled uv binary not found at ${bundled}, falling back to system PATH`)
  const installed = findOnPath('uv', env)
  if (installed) return { bin: installed, source: 'path' }
  return hasBundled ? { bin: bundled, source: 'bundled-fallback' } : undefined
}

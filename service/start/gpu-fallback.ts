import { app } from 'electron'
import { constants, readFileSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { writeMainCrashLog } from '../core/crash-log'
import { parseJsonObject } from '../core/json-object'
import { withOwnFile } from '../core/shared-folder'

const GPU_FALLBACK_STATE = join(tmpdir(), 'ternwick-gpu-fallback.json')
const { O_RDONLY, O_WRONLY, O_CREAT, O_TRUNC } = constants
const CRASH_WINDOW_MS = 10 * 60 * 1000
const CRASH_THRESHOLD = 2

interface GpuFallbackState {
  lastGpuCrashAtMs?: number
  /** The number of crashes in a row, each less than `CRASH_WINDOW_MS` after the one before. */
  recentGpuCrashCount?: number
}

export function afterGpuCrash(state: GpuFallbackState, now: number): GpuFallbackState {
  const { recentGpuCrashCount = 0 } = state
  return {
    lastGpuCrashAtMs: now,
    recentGpuCrashCount: crashedRecently(state, now) ? recentGpuCrashCount + 1 : 1,
  }
}

export function keepsCrashing(state: GpuFallbackState, now: number): boolean {
  return crashedRecently(state, now) && (state.recentGpuCrashCount ?? 0) >= CRASH_THRESHOLD
}

function crashedRecently({ lastGpuCrashAtMs = 0 }: GpuFallbackState, now: number): boolean {
  return lastGpuCrashAtMs > 0 && now - lastGpuCrashAtMs < CRASH_WINDOW_MS
}

export function recordGpuCrash(): void {
  writeGpuFallbackState(afterGpuCrash(readGpuFallbackState(), Date.now()))
}

/** Turns the graphics card off where its driver often fails (Windows) or has just crashed repeatedly. */
export function applyGpuFallbackIfNeeded(): void {
  const { env } = process
  if (env.TERNWICK_FORCE_ENABLE_GPU === '1') {
    writeMainCrashLog('GPU fallback bypassed by TERNWICK_FORCE_ENABLE_GPU=1')
    writeGpuFallbackState({})
    return
  }
  const state = readGpuFallbackState()
  const byDefault = app.isPackaged && process.platform === 'win32'
  const forced = env.TERNWICK_FORCE_DISABLE_GPU === '1' || env.TERNWICK_FORCE_SOFTWARE_GL === '1'
  const auto = keepsCrashing(state, Date.now())
  if (!byDefault && !forced && !auto) return

  const count = state.recentGpuCrashCount ?? 0
  writeMainCrashLog(
    `Applying GPU fallback (default=${byDefault}, force=${forced}, auto=${auto}, recentCrashCount=${count})`,
  )
  app.commandLine.appendSwitch('disable-gpu')
  app.commandLine.appendSwitch('disable-gpu-sandbox')
  app.commandLine.appendSwitch('use-angle', 'swiftshader')
  app.commandLine.appendSwitch('use-gl', 'swiftshader')
  app.disableHardwareAcceleration()
}

function readGpuFallbackState(): GpuFallbackState {
  try {
    const text = withOwnFile(GPU_FALLBACK_STATE, O_RDONLY, file => readFileSync(file, 'utf8'))
    return parseJsonObject(text) ?? {}
  } catch {
    return {}
  }
}

function writeGpuFallbackState(state: GpuFallbackState): void {
  try {
    withOwnFile(GPU_FALLBACK_STATE, O_WRONLY | O_CREAT | O_TRUNC, file =>
      writeFileSync(file, JSON.stringify(state)),
    )
  } catch {
    // If the crash can't be recorded, the next start tries the graphics card again.
  }
}

import { app } from 'electron'
import { homedir } from 'node:os'
import { setTimeout } from 'node:timers/promises'
import { logger } from '../../core/logger'
import { quitSignal } from '../../core/quitting'
import { isOpenClawPresent } from '../../runtime-files/folders'
import { linkCli } from './cli-link'
import { getCliTargetPath, getPackagedCliWrapperPath } from './cli-paths'
import { runOpenClaw } from './run-openclaw'
import { ensureLocalBinInPath } from './shell-profile'
import { ensureWindowsCliOnPath } from './windows-path'

/** PATH is changed only after the application's start, so that it doesn't slow the start down. */
const WINDOWS_DELAY_MS = 5000
const COMPLETION_LIMIT_MS = 60_000

/** Only an installed application has the tool, and only if it was packaged with the runtime. */
const hasTool = () => app.isPackaged && isOpenClawPresent()

/** Makes the runtime's command-line tool available in the user's terminal. */
export async function autoInstallCliIfNeeded(onInstalled: (path: string) => void): Promise<void> {
  if (!hasTool()) return
  if (process.platform === 'win32') return void addToWindowsPath()
  const link = getCliTargetPath()
  try {
    if (!(await linkCli(link, getPackagedCliWrapperPath()))) return
    await ensureLocalBinInPath(homedir())
    onInstalled(link)
  } catch (error) {
    logger.warn('CLI auto-install failed:', error)
  }
}

async function addToWindowsPath(): Promise<void> {
  try {
    await setTimeout(WINDOWS_DELAY_MS, undefined, { signal: quitSignal })
    const answer = await ensureWindowsCliOnPath(getPackagedCliWrapperPath())
    if (answer === 'updated') logger.info('Added Windows CLI directory to user PATH.')
  } catch (error) {
    if (!quitSignal.aborted) logger.warn('Failed to ensure Windows CLI is on PATH:', error)
  }
}

/** Has the command-line tool store the completions for the user's shell. */
export function generateCompletionCache(): void {
  void complete(['--write-state'], 'OpenClaw completion cache generated')
}

/** Has the command-line tool add its completions to the shell's profile. */
export function installCompletionToProfile(): void {
  if (process.platform === 'win32') return
  void complete(['--install', '-y'], 'OpenClaw completion installed to shell profile')
}

async function complete(args: string[], success: string): Promise<void> {
  if (!hasTool()) return
  try {
    const env = { ...process.env, OPENCLAW_EMBEDDED_IN: 'Kelvane' }
    const { code } = await runOpenClaw(['completion', ...args], { timeoutMs: COMPLETION_LIMIT_MS, env })
    if (code === 0) logger.info(success)
    else logger.warn(`OpenClaw completion ${args[0]} exited with code ${code}`)
  } catch (error) {
    logger.warn('Failed to run OpenClaw completion:', error)
  }
}

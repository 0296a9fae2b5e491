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

/** The start has better things to do. */
const WINDOWS_DELAY_MS = 5000
const COMPLETION_LIMIT_MS = 60_000

/** Only an installed application brings the tool along, and not each of them has the runtime. */
const hasTool = () => app.isPackaged && isOpenClawPresent()

/** Has the user's terminal find the runtime's command-line tool. */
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

/** Lets the command-line tool write down what the user's shell can complete. */
export function generateCompletionCache(): void {
  void complete(['--write-state'], 'OpenClaw completion cache generated')
}

/** Lets the command-line tool tell the user's shell where that stands. */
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

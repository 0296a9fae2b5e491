import { existsSync } from 'node:fs'
import type { Reply } from '#contract/channels'
import { ensureDir } from '../core/folders'
import { handle } from '../core/request-channel'
import { getOpenClawCliCommand } from '../gateway/cli/cli-command'
import {
  getOpenClawConfigDir,
  getOpenClawDir,
  getOpenClawSkillsDir,
  getOpenClawStatus,
  isOpenClawPresent,
} from '../runtime-files/folders'

/** Where the agent runtime lies, and how to call it. */
export function registerOpenClawHandlers(): void {
  handle('openclaw:status', () => getOpenClawStatus())
  handle('openclaw:isReady', () => isOpenClawPresent())
  handle('openclaw:getDir', () => getOpenClawDir())
  handle('openclaw:getConfigDir', () => getOpenClawConfigDir())
  handle('openclaw:getSkillsDir', () => {
    const folder = getOpenClawSkillsDir()
    ensureDir(folder)
    return folder
  })
  handle('openclaw:getCliCommand', getCliCommand)
}

/** The settings show the command, or why there is none. */
function getCliCommand(): Reply<'openclaw:getCliCommand'> {
  const { packageExists, dir, entryPath } = getOpenClawStatus()
  if (!packageExists) return { success: false, error: `OpenClaw package not found at: ${dir}` }
  if (!existsSync(entryPath)) {
    return { success: false, error: `OpenClaw entry script not found at: ${entryPath}` }
  }
  return { success: true, command: getOpenClawCliCommand() }
}

import type { Reply } from '#contract/channels'
import { errorText } from '#contract/error-text'
import { ensureDir } from '../core/folders'
import { handle } from '../core/request-channel'
import { getOpenClawCliCommand } from '../gateway/cli/cli-command'
import { requireRuntime } from '../gateway/launch/launch-context'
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
  try {
    requireRuntime()
    return { success: true, command: getOpenClawCliCommand() }
  } catch (error) {
    return { success: false, error: errorText(error) }
  }
}

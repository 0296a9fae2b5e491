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

/** The agent runtime's folders and its command. */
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

/** The command that runs the agent runtime in a terminal, or the reason why there is none. The settings show either. */
function getCliCommand(): Reply<'openclaw:getCliCommand'> {
  try {
    requireRuntime()
    return { success: true, command: getOpenClawCliCommand() }
  } catch (error) {
    return { success: false, error: errorText(error) }
  }
}

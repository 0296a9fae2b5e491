import { powerSaveBlocker } from 'electron'
import type { Actions } from '../ipc/unified-actions'

/** One for the whole process, whichever window asked. */
let blocker: number | undefined

export const powerActions: Actions = {
  setKeepAwake: payload =>
    setKeepAwake(
      Boolean(typeof payload === 'object' ? (payload as { enabled?: unknown } | null)?.enabled : payload),
    ),
}

/** Keeps the display on, and with it the system. */
export function setKeepAwake(enabled: boolean): { enabled: boolean } {
  const held = blocker !== undefined && powerSaveBlocker.isStarted(blocker)
  if (enabled && !held) blocker = powerSaveBlocker.start('prevent-display-sleep')
  if (!enabled && blocker !== undefined) {
    if (held) powerSaveBlocker.stop(blocker)
    blocker = undefined
  }
  return { enabled }
}

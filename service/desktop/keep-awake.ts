import { powerSaveBlocker } from 'electron'

/** One for the whole process, whichever window asked. */
let blocker: number | undefined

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

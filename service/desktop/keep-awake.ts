import { powerSaveBlocker } from 'electron'

/** The whole process has one blocker, whichever window asked for it. */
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

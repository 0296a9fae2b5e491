import type { Point } from 'electron'
import { lazyJsonStore } from '../core/json-store'
import { logger } from '../core/logger'

/** Positions are stored after a pause, since a drag reports every step of its way. */
const SAVE_DELAY_MS = 300

let saving: NodeJS.Timeout | undefined
let unsaved: Point | undefined

const getHudStore = lazyJsonStore<{ hudWindowState: unknown }>('meeting-hud-window-state', () => ({
  hudWindowState: {},
}))

/** Where the user has put the window, in screen coordinates; undefined as long as it was never moved. */
export function getSavedHudState(): Point | undefined {
  if (unsaved) return unsaved
  try {
    return readPlacement(getHudStore().get('hudWindowState'))
  } catch (error) {
    logger.warn('[meetingHud] read state failed', { error: String(error) })
    return undefined
  }
}

export function saveHudState(position: Point): void {
  unsaved = position
  saving ??= setTimeout(() => {
    saving = undefined
    try {
      getHudStore().set('hudWindowState', { ...unsaved, userMoved: true })
    } catch (error) {
      logger.warn('[meetingHud] save state failed', { error: String(error) })
    }
    unsaved = undefined
  }, SAVE_DELAY_MS)
}

function readPlacement(stored: unknown): Point | undefined {
  const { x, y, userMoved } = (stored ?? {}) as Record<string, unknown>
  return userMoved === true && typeof x === 'number' && typeof y === 'number' ? { x, y } : undefined
}

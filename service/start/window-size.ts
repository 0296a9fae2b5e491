const DEFAULT_WINDOW_WIDTH = 1280
const DEFAULT_WINDOW_HEIGHT = 800
const PREFERRED_MIN_WINDOW_WIDTH = 1050
const PREFERRED_MIN_WINDOW_HEIGHT = 700
/** The layout needs this much, even on a screen that has less. */
const ABSOLUTE_MIN_WINDOW_WIDTH = 800
const ABSOLUTE_MIN_WINDOW_HEIGHT = 560

const WORK_AREA_MARGIN = 16
/** With less than this around it, a window of the standard size looks better maximised. */
const MAXIMIZE_SLACK = 40

interface WindowSize {
  width: number
  height: number
  minWidth: number
  minHeight: number
  preferMaximized: boolean
}

/** The main window's size on a screen with this much room, in device-independent pixels. */
export function resolveWindowSizeConstraints(areaWidth: number, areaHeight: number): WindowSize {
  const maxWidth = Math.max(ABSOLUTE_MIN_WINDOW_WIDTH, Math.floor(areaWidth - WORK_AREA_MARGIN))
  const maxHeight = Math.max(ABSOLUTE_MIN_WINDOW_HEIGHT, Math.floor(areaHeight - WORK_AREA_MARGIN))
  return {
    width: Math.min(DEFAULT_WINDOW_WIDTH, maxWidth),
    height: Math.min(DEFAULT_WINDOW_HEIGHT, maxHeight),
    minWidth: Math.min(PREFERRED_MIN_WINDOW_WIDTH, maxWidth),
    minHeight: Math.min(PREFERRED_MIN_WINDOW_HEIGHT, maxHeight),
    preferMaximized:
      areaWidth < DEFAULT_WINDOW_WIDTH + MAXIMIZE_SLACK ||
      areaHeight < DEFAULT_WINDOW_HEIGHT + MAXIMIZE_SLACK,
  }
}

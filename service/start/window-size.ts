const DEFAULT_WINDOW_WIDTH = 1280
const DEFAULT_WINDOW_HEIGHT = 800
const PREFERRED_MIN_WINDOW_WIDTH = 1050
const PREFERRED_MIN_WINDOW_HEIGHT = 700
/** The pages' layout needs this size, even on a smaller screen. */
const ABSOLUTE_MIN_WINDOW_WIDTH = 800
const ABSOLUTE_MIN_WINDOW_HEIGHT = 560

const WORK_AREA_MARGIN = 16
/** If the screen is larger than a standard window by less than this, the window starts maximised. */
const MAXIMIZE_SLACK = 40

interface WindowSize {
  width: number
  height: number
  minWidth: number
  minHeight: number
  preferMaximized: boolean
}

/** The main window's size on a screen with this free area. All sizes are in device-independent pixels. */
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

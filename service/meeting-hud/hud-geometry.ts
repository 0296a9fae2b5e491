import type { Rectangle, Size } from 'electron'
import type { MeetingHudState } from '#contract/meeting-hud'

/** Pixels between the window's lower edge and the end of the work area. */
const HUD_DEFAULT_BOTTOM_MARGIN = 126

// The window is a small pill with the controls, or a panel that also has the live transcript. The size of a new window
// comes first, then that of its content.
const HUD_CREATE_BOUNDS_PILL: Size = { width: 400, height: 56 }
const HUD_CREATE_BOUNDS_TRANSCRIPT: Size = { width: 736, height: 208 }
const HUD_CONTENT_SIZE_PILL: Size = { width: 392, height: 52 }
const HUD_CONTENT_SIZE_TRANSCRIPT: Size = { width: 728, height: 200 }

export function isHudLiveTranscriptSubscribed(state: MeetingHudState | undefined): boolean {
  return Boolean(state?.active && state.liveTranscriptSubscribed)
}

export const getHudCreateWindowBounds = (state: MeetingHudState | undefined): Size =>
  isHudLiveTranscriptSubscribed(state) ? HUD_CREATE_BOUNDS_TRANSCRIPT : HUD_CREATE_BOUNDS_PILL

/** The size of the content until the page has measured itself. */
export const getHudPresetContentSize = (subscribed: boolean): Size =>
  subscribed ? HUD_CONTENT_SIZE_TRANSCRIPT : HUD_CONTENT_SIZE_PILL

/** The size that the page asks for, in whole pixels; undefined when it is far too small or too large. */
export function readHudContentSize(wanted: unknown): Size | undefined {
  if (typeof wanted !== 'object' || wanted === null) return undefined
  const { width, height } = wanted as Record<string, unknown>
  const size = { width: Math.round(Number(width)), height: Math.round(Number(height)) }
  const fits = size.width >= 100 && size.width <= 980 && size.height >= 40 && size.height <= 520
  return fits ? size : undefined
}

/** The place of a window that was never moved: in the middle, a little above the lower edge of the screen. */
export function computeDefaultHudPosition({ workArea }: { workArea: Rectangle }, size: Size) {
  const x = Math.round(workArea.x + (workArea.width - size.width) / 2)
  const y = Math.round(workArea.y + workArea.height - size.height - HUD_DEFAULT_BOTTOM_MARGIN)
  return clampPointToWorkArea({ x, y }, size, workArea)
}

/** The nearest place at which the whole window is visible; its upper left corner when it is too large for that. */
export function clampPointToWorkArea(point: { x: number; y: number }, size: Size, area: Rectangle) {
  const clamp = (value: number, start: number, room: number) => Math.max(start, Math.min(value, start + room))
  return {
    x: clamp(point.x, area.x, area.width - size.width),
    y: clamp(point.y, area.y, area.height - size.height),
  }
}

/** A new window hasn't been shown by the application yet, although Chromium opens none unseen. */
export type WindowState = 'new' | 'hidden' | 'normal' | 'minimized' | 'maximized'

/** The state of a window after Chromium has told how it stands on the screen. */
export function stateAfterReport(
  state: WindowState,
  reported: 'normal' | 'minimized' | 'maximized',
): WindowState {
  // A hidden window is a minimised one here, which its user can bring back from the taskbar.
  return state === 'hidden' && reported === 'minimized' ? 'hidden' : reported
}

/** The event by which Electron tells of a change, if there is one. */
export function eventOfChange(before: WindowState, after: WindowState): string | undefined {
  if (before === after) return undefined
  if (after === 'hidden') return 'hide'
  if (after === 'minimized') return 'minimize'
  if (before === 'new' || before === 'hidden') return 'show'
  if (before === 'minimized') return 'restore'
  return after === 'maximized' ? 'maximize' : 'unmaximize'
}

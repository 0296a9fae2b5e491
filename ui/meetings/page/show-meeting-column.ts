import { flushSync } from 'react-dom'
import { useSettingsStore } from '../../shell/stores/settings-store'

export const COLLAPSE_COLUMN_ID = 'meetings-collapse-secondary'
export const EXPAND_COLUMN_ID = 'meetings-expand-secondary'

/** Shows or hides the list of meetings. Its button goes, and the keyboard goes on to the one that undoes it. */
export function showMeetingColumn(shown: boolean): void {
  flushSync(() => useSettingsStore.getState().setSecondaryNavCollapsed(!shown))
  document.getElementById(shown ? COLLAPSE_COLUMN_ID : EXPAND_COLUMN_ID)?.focus()
}

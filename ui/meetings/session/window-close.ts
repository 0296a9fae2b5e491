import { selectLiveSessionId, useLiveMeetingStore } from '../live-meeting-store'
import { apiRequest } from '../../shell/host/api-request'
import { useMeetingExitDialogStore } from '../../shell/dialogs/dialog-stores'

export function hasLiveMeeting(): boolean {
  return selectLiveSessionId(useLiveMeetingStore.getState()) !== ''
}

/** Closes the window, but asks first while a meeting is being recorded. */
export function requestWindowClose(): void {
  if (hasLiveMeeting()) return useMeetingExitDialogStore.getState().openDialog()
  // The window only hides: a start that waits for its kit or for the cloud would begin to record unseen.
  endMeeting()
  apiRequest('window:close').catch(() => undefined)
}

/** How a meeting is ended. The recording says so when its code is loaded; before, there is none to end. */
let end = () => {}
export function whenMeetingShallEnd(act: () => void): void {
  end = act
}

/** Ends the meeting, in whatever state it is. */
export const endMeeting = (): void => end()

/** Settles when no live meeting is left, at the latest after the time-out. */
export function waitForLiveMeetingEnd(timeoutMs = 8000): Promise<void> {
  if (!hasLiveMeeting()) return Promise.resolve()
  return new Promise(resolve => {
    const settle = () => {
      clearTimeout(timer)
      unsubscribe()
      resolve()
    }
    const timer = setTimeout(settle, timeoutMs)
    const unsubscribe = useLiveMeetingStore.subscribe(state => {
      if (selectLiveSessionId(state) === '') settle()
    })
  })
}

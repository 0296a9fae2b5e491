import { selectLiveSessionId, useLiveMeetingStore } from '../../meetings/live-meeting-store'
import { apiRequest } from '../api/api-request'
import { useMeetingExitDialogStore } from './dialog-stores'

export function hasLiveMeeting(): boolean {
  return selectLiveSessionId(useLiveMeetingStore.getState()) !== ''
}

/** Closes the window, but asks first while a meeting is being recorded. */
export function requestWindowClose(): void {
  if (hasLiveMeeting()) return useMeetingExitDialogStore.getState().openDialog()
  // The window only hides: a start that waits for its kit or for the cloud would begin to record unseen.
  void endMeeting()
  apiRequest('window:close').catch(() => undefined)
}

/** Ends the meeting, in whatever state it is. Its code is loaded only with the pages of a signed-in user. */
export async function endMeeting(): Promise<void> {
  const { tellSession } = await import('../../meetings/session/meeting-session')
  tellSession({ is: 'endAsked' })
}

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

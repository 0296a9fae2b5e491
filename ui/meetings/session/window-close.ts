import { hasLiveMeeting, useLiveMeetingStore } from '../live-meeting-store'
import { apiRequest } from '../../base/host/api-request'
import { askBeforeExit, whenAboutToExit } from '../../base/dialogs/ask-before-exit'
import { useMeetingExitDialogStore } from '../../base/dialogs/dialog-stores'

/** What the user wants to happen once the meeting has ended. */
let exit: () => unknown = () => undefined

whenAboutToExit(wanted => {
  exit = wanted
  if (hasLiveMeeting()) return useMeetingExitDialogStore.getState().openDialog()
  // A window only hides: a start that waits for its kit or for the cloud would begin to record unseen.
  endMeeting()
  wanted()
})

/** Closes the window, but asks first while a meeting is being recorded. */
export const requestWindowClose = (): void =>
  askBeforeExit(() => apiRequest('window:close').catch(() => undefined))

/** The user has said yes. A recording that doesn't end in time holds nobody up. */
export async function endMeetingAndExit(): Promise<void> {
  try {
    endMeeting()
    await waitForLiveMeetingEnd()
  } catch (error) {
    console.error('[MeetingExitConfirm]', error)
  }
  useMeetingExitDialogStore.getState().closeDialog()
  exit()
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
      if (!hasLiveMeeting(state)) settle()
    })
  })
}

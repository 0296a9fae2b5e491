import { hasLiveMeeting, useLiveMeetingStore } from '../live-meeting-store'
import { apiRequest } from '../../base/host/api-request'
import { askBeforeExit, whenAboutToExit } from '../../base/dialogs/ask-before-exit'
import { pause } from '../../base/pause'
import { useMeetingExitDialogStore } from '../../base/dialogs/dialog-stores'

/** Whoever wants to leave doesn't wait longer than this for `lastWork`. */
const LAST_WORK_MS = 3000

/** What the user wants to happen once the meeting has ended. */
let exit: () => unknown = () => undefined

whenAboutToExit(wanted => {
  exit = wanted
  if (hasLiveMeeting()) return useMeetingExitDialogStore.getState().openDialog()
  // Closing only hides the window. A start that still waits for its kit or the cloud would begin to record unseen.
  endMeeting()
  wanted()
})

/** Closes the window, but asks first while a meeting is being recorded. */
export const requestWindowClose = (): void =>
  askBeforeExit(() => apiRequest('window:close').catch(() => undefined))

/** Ends the meeting and then exits, even if the meeting doesn't end in time. */
export async function endMeetingAndExit(): Promise<void> {
  try {
    endMeeting()
    await waitForLiveMeetingEnd()
    await Promise.race([lastWork, pause(LAST_WORK_MS)])
  } catch (error) {
    console.error('[MeetingExitConfirm]', error)
  }
  useMeetingExitDialogStore.getState().closeDialog()
  exit()
}

/** Ends the meeting. Set when the code of meetings is loaded; before that there is no meeting. */
let end = () => {}
export function whenMeetingShallEnd(act: () => void): void {
  end = act
}

/** What a meeting that has just ended still needs its user's login for. */
let lastWork: Promise<void> = Promise.resolve()
export function exitAfter(work: Promise<void>): void {
  lastWork = work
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

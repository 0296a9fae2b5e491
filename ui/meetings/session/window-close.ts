import { hasLiveMeeting, useLiveMeetingStore } from '../live-meeting-store'
import { forgetSignOut } from '../../base/cloud/session-token'
import { apiRequest } from '../../base/host/api-request'
import { askBeforeExit, whenAboutToExit } from '../../base/dialogs/ask-before-exit'
import { pause } from '../../base/pause'
import { useMeetingExitDialogStore } from '../../base/dialogs/dialog-stores'

/** Nobody waits longer than this for a meeting's last work. */
const LAST_WORK_MS = 3000

/** What the user wants to happen once the meeting has ended. */
let exit: () => unknown = () => undefined
/** The user has confirmed the exit, which waits for the meeting's end. */
let isConfirmed = false

whenAboutToExit(wanted => {
  const { open: isAsked, openDialog } = useMeetingExitDialogStore.getState()
  // The system can close the window beside the question. A sign-out that it's about mustn't be forgotten for that.
  if (isAsked || isConfirmed) return
  exit = wanted
  if (hasLiveMeeting()) return openDialog()
  // Closing only hides the window. A start that still waits for its kit or the cloud would begin to record unseen.
  endMeeting()
  // A hidden window goes on with the last work of a meeting that has just ended. Other exits would cut it short.
  if (wanted === closeWindow) void closeWindow()
  else void lastWork.then(() => wanted())
})

const closeWindow = () => apiRequest('window:close').catch(() => undefined)

/** Closes the window, but asks first while a meeting is being recorded. */
export const requestWindowClose = (): void => askBeforeExit(closeWindow)

// When the meeting ends while the question stands, nothing is left to ask. The window then stays, but a sign-out or an
// update that the user has ordered goes on.
useLiveMeetingStore.subscribe(state => {
  const { open: isAsked, closeDialog } = useMeetingExitDialogStore.getState()
  if (!isAsked || isConfirmed || hasLiveMeeting(state)) return
  closeDialog()
  const ordered = exit
  // Later, since the meeting's last work, for which the exit waits, begins right after its end. And never, if the meeting
  // ends because the application is quit: an update would start it again.
  if (ordered !== closeWindow) setTimeout(() => askBeforeExit(ordered))
})

/** "Cancel": whatever the user wanted to happen doesn't. */
export function cancelExit(): void {
  forgetSignOut()
  useMeetingExitDialogStore.getState().closeDialog()
}

/** Ends the meeting and then exits, even if the meeting doesn't end in time. */
export async function endMeetingAndExit(): Promise<void> {
  isConfirmed = true
  try {
    endMeeting()
    await waitForLiveMeetingEnd()
    await lastWork
  } catch (error) {
    console.error('[MeetingExitConfirm]', error)
  }
  isConfirmed = false
  useMeetingExitDialogStore.getState().closeDialog()
  exit()
}

/** Ends the meeting. Set when the code of meetings is loaded; before that there is no meeting. */
let end = () => {}
export function whenMeetingShallEnd(act: () => void): void {
  end = act
}

/**
 * Lets an exit wait for what a meeting that has just ended still needs its user's login for. The answer settles when
 * that is done, or takes too long.
 */
export function exitAfter(work: Promise<void>): Promise<unknown> {
  // When the application is quit meanwhile, a confirmed sign-out is still due.
  const pageGoes = new Promise(done => window.addEventListener('pagehide', done, { once: true }))
  return (lastWork = Promise.race([work, pause(LAST_WORK_MS), pageGoes]))
}
let lastWork: Promise<unknown> = Promise.resolve()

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

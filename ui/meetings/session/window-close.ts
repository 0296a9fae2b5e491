import { create } from 'zustand'
import { hasLiveMeeting, useLiveMeetingStore } from '../live-meeting-store'
import { addSessionSteps } from '../../base/cloud/session-steps'
import { forgetSignOut } from '../../base/cloud/session-token'
import { apiRequest } from '../../base/host/api-request'
import { askBeforeExit, whenAboutToExit } from '../../base/dialogs/ask-before-exit'
import { pause } from '../../base/pause'

/** Nobody waits longer than this for a meeting's last work. */
const LAST_WORK_MS = 3000

type Exit = () => unknown
/** The question is about an exit, and stands until that has happened: a confirmed one waits for the meeting's end. */
type Question = { open: false } | { open: true; exit: Exit; isConfirmed: boolean }
interface QuestionActions {
  openDialog: (exit: Exit) => void
  closeDialog: () => void
}

/** "A meeting is being recorded": asked when the user is about to close the window, sign out or install an update. */
export const useMeetingExitDialogStore = create<Question & QuestionActions>()(set => ({
  open: false,
  openDialog: exit => set({ open: true, exit, isConfirmed: false }),
  closeDialog: () => set({ open: false }),
}))
const question = useMeetingExitDialogStore.getState

whenAboutToExit(exit => {
  // The system can close the window beside the question. A sign-out that it's about mustn't be forgotten for that.
  if (question().open) return
  if (hasLiveMeeting()) return question().openDialog(exit)
  // Closing only hides the window. A start that still waits for its kit or the cloud would begin to record unseen.
  endMeeting()
  // A hidden window goes on with the last work of a meeting that has just ended. Other exits would cut it short.
  if (exit === closeWindow) void closeWindow()
  else void lastWork.then(() => exit())
})

const closeWindow = () => apiRequest('window:close').catch(() => undefined)

/** Closes the window, but asks first while a meeting is being recorded. */
export const requestWindowClose = (): void => askBeforeExit(closeWindow)

// When the meeting ends while the question stands, nothing is left to ask. The window then stays, but a sign-out or an
// update that the user has ordered goes on.
useLiveMeetingStore.subscribe(state => {
  const asked = question()
  if (!asked.open || asked.isConfirmed || hasLiveMeeting(state)) return
  asked.closeDialog()
  // Later, since the meeting's last work, for which the exit waits, begins right after its end. And never, if the meeting
  // ends because the application is quit: an update would start it again.
  if (asked.exit !== closeWindow) setTimeout(() => askBeforeExit(asked.exit))
})

/** The question goes with the session that it was asked in. What was confirmed still happens. */
addSessionSteps({
  signedOut() {
    const asked = question()
    if (asked.open && !asked.isConfirmed) asked.closeDialog()
  },
})

/** "Cancel": whatever the user wanted to happen doesn't. */
export function cancelExit(): void {
  forgetSignOut()
  question().closeDialog()
}

/** Ends the meeting and then exits, even if the meeting doesn't end in time. */
export async function endMeetingAndExit(): Promise<void> {
  const asked = question()
  if (!asked.open || asked.isConfirmed) return
  useMeetingExitDialogStore.setState({ isConfirmed: true })
  try {
    endMeeting()
    await waitForLiveMeetingEnd()
    await lastWork
  } catch (error) {
    console.error('[MeetingExitConfirm]', error)
  }
  asked.closeDialog()
  asked.exit()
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
export function exitAfter(work: Promise<unknown>): Promise<unknown> {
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

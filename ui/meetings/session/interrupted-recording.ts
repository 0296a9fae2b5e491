import { useAuthStore } from '../../base/cloud/auth-store'
import { getTranslator } from '../../base/i18n/i18n'
import { storeInPage } from '../../base/page-storage'
import { fieldsOf, number, text } from '../../base/read-record'
import { tellUntilClosed } from '../lasting-notice'
import { selectLiveSessionId, useLiveMeetingStore, type LiveMeeting } from '../live-meeting-store'

/** The recording under way. It stays in the storage when the page or the application crashes. */
const KEY = 'ternwick-recording'

interface Mark {
  sessionId: string
  title: string
  userId: string
  startedAt: number
}
const readMark = fieldsOf<Mark>({ sessionId: text, title: text, userId: text, startedAt: number })

/** Null when the recording has ended, or shall end because the user wants it. */
export function markRecording(meeting: LiveMeeting | null): void {
  if (!meeting) return localStorage.removeItem(KEY)
  const { sessionId, title } = meeting
  const userId = useAuthStore.getState().user?.userId
  storeInPage(KEY, JSON.stringify({ sessionId, title, userId, startedAt: Date.now() }))
}

/** Keeps the mark for a page that is only loaded again: this storage is emptied when the application quits. */
export function takeMarkAlong(): void {
  const mark = localStorage.getItem(KEY)
  if (mark) sessionStorage.setItem(KEY, mark)
}

function parseMark(stored: string | null): Partial<Mark> | undefined {
  try {
    return readMark(JSON.parse(stored ?? 'null'))
  } catch {
    return undefined // damaged
  }
}

/** Tells of a recording that ended with its page, if it was this user's. */
export function tellInterruptedRecording(userId: string | undefined): void {
  const mark = parseMark(localStorage.getItem(KEY) ?? sessionStorage.getItem(KEY))
  const liveId = selectLiveSessionId(useLiveMeetingStore.getState())
  if (!mark?.sessionId || mark.userId !== userId || mark.sessionId === liveId) return
  markRecording(null)
  sessionStorage.removeItem(KEY)
  const { sessionId, title = '', startedAt = Date.now() } = mark
  const text = () => getTranslator()('devices.ipc.toastMeetingInterrupted')
  tellUntilClosed({ sessionId, title }, 'interrupted', text, { at: new Date(startedAt) })
}

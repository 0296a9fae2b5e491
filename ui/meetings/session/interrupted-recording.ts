import { useAuthStore } from '../../base/cloud/auth-store'
import { getTranslator } from '../../base/i18n/i18n'
import { storeInPage } from '../../base/page-storage'
import { fieldsOf, number, text } from '../../base/read-record'
import { tellUntilClosed } from '../lasting-notice'
import { selectLiveSessionId, useLiveMeetingStore, type LiveMeeting } from '../live-meeting-store'
import { orderTranscript, pickedSpokenLanguage } from './order-transcript'
import { exitAfter } from './window-close'

/** The recording under way. It stays in the storage when the page or the application crashes. */
const KEY = 'ternwick-recording'

interface Mark {
  sessionId: string
  title: string
  userId: string
  startedAt: number
  /** The language that the transcript is still to be ordered in, if the user has picked one. */
  language: string
}
const readMark = fieldsOf<Mark>({
  sessionId: text,
  title: text,
  userId: text,
  startedAt: number,
  language: text,
})

/** Null when the recording has ended, or shall end because the user wants it. */
export function markRecording(meeting: LiveMeeting | null): void {
  if (!meeting) return localStorage.removeItem(KEY)
  const { sessionId, title } = meeting
  const userId = useAuthStore.getState().user?.userId
  const language = pickedSpokenLanguage(meeting)
  storeInPage(KEY, JSON.stringify({ sessionId, title, userId, startedAt: Date.now(), language }))
}

// Noted at once, since a page that crashes has no time for it.
useLiveMeetingStore.subscribe(({ liveMeeting, liveTranscriptAudioLanId }, before) => {
  if (!liveMeeting || liveTranscriptAudioLanId === before.liveTranscriptAudioLanId) return
  const mark = parseMark(localStorage.getItem(KEY))
  // There is none of this meeting while the cloud creates it, but perhaps another user's.
  if (mark?.sessionId !== liveMeeting.sessionId) return
  storeInPage(KEY, JSON.stringify({ ...mark, language: pickedSpokenLanguage(liveMeeting) }))
})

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
  const { sessionId, title = '', startedAt = Date.now(), language } = mark
  if (language) void exitAfter(orderTranscript(sessionId, language))
  const text = () => getTranslator()('devices.ipc.toastMeetingInterrupted')
  tellUntilClosed({ sessionId, title }, 'interrupted', text, { at: new Date(startedAt) })
}

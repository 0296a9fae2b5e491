import { useEffect } from 'react'
import { useTranslation } from 'react-i18next'
import { toast } from '../base/chrome/toast'
import { getTranslator, i18n } from '../base/i18n/i18n'
import { wordLocale } from '../base/i18n/user-locale'
import type { LiveMeeting } from './live-meeting-store'
import { useMeetingDataStore } from './meeting-data-store'
import { findMeeting } from './meeting-list-rules'

/** The place of toasts that stay for long. A meeting's tabs can be used meanwhile. */
export const BESIDE_TABS = 'bottom-left'

const DAY_CHECK_MS = 60_000

type Meeting = Pick<LiveMeeting, 'sessionId' | 'title'>
const idOf = ({ sessionId }: Meeting, subject: string) => `${subject}-${sessionId}`

/**
 * Tells what has ended or interrupted a recording, or what it may lack. Whoever records a call looks at the other
 * people, so this stays until the user closes it, also after the meeting. A meeting has one toast for each subject.
 * `text` is asked again when the user changes the language of the pages.
 */
export function tellUntilClosed(
  meeting: Meeting,
  subject: string,
  text: () => string,
  { at = new Date(), onClosed = () => {} } = {},
): void {
  const tell = () =>
    toast.warning(text(), {
      id: idOf(meeting, subject),
      description: (
        <TitleAndDay
          meeting={meeting}
          at={at}
          today={new Date().toDateString()}
          language={i18n.language}
          onOutdated={tell}
        />
      ),
      position: BESIDE_TABS,
      duration: Infinity,
      action: {
        label: getTranslator()('devices.ipc.meetingBusyConfirm'),
        onClick({ currentTarget }) {
          // Gives the keyboard back to the page. Removed beside other toasts, the button would take it along.
          currentTarget.blur()
          onClosed()
        },
      },
    })
  tell()
}

export const takeBack = (meeting: Meeting, subject: string): void =>
  void toast.dismiss(idOf(meeting, subject))

interface TitleAndDayProps {
  meeting: Meeting
  at: Date
  today: string
  /** In which the toast is told. */
  language: string
  /** Tells anew, since a toast keeps the height that it had at first. */
  onOutdated: () => unknown
}

/** Names the day unless it is today: the user may come back after the weekend. */
function TitleAndDay({ meeting: { sessionId, title }, at, today, language, onOutdated }: TitleAndDayProps) {
  // The user may have renamed the meeting.
  const listed = useMeetingDataStore(({ meetings }) => findMeeting(meetings, sessionId)?.title)
  useEffect(() => {
    const timer = setInterval(() => {
      if (new Date().toDateString() !== today) onOutdated()
    }, DAY_CHECK_MS)
    return () => clearInterval(timer)
  }, [today, onOutdated])
  const { language: present } = useTranslation().i18n
  useEffect(() => {
    if (present !== language) onOutdated()
  }, [present, language, onOutdated])
  return (
    <>
      <span className="block truncate">{listed ?? title}</span>
      {at.toDateString() !== today && at.toLocaleDateString(wordLocale(), { dateStyle: 'medium' })}
    </>
  )
}

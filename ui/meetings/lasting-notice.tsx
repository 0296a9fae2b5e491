import { useEffect, useState } from 'react'
import { toast } from '../base/chrome/toast'
import { getTranslator } from '../base/i18n/i18n'
import { userLocale } from '../base/i18n/user-locale'
import type { LiveMeeting } from './live-meeting-store'

/** The place of toasts that stay for long. A meeting's tabs can be used meanwhile. */
export const BESIDE_TABS = 'bottom-left'

const DAY_CHECK_MS = 60_000

type Meeting = Pick<LiveMeeting, 'sessionId' | 'title'>
const idOf = ({ sessionId }: Meeting, subject: string) => `${subject}-${sessionId}`

/**
 * Tells what has ended or interrupted a recording, or what it may lack. Whoever records a call looks at the other
 * people, so this stays until the user closes it, also after the meeting. A meeting has one toast for each subject.
 */
export function tellUntilClosed(
  meeting: Meeting,
  subject: string,
  text: string,
  { at = new Date(), onClosed = () => {} } = {},
): void {
  toast.warning(text, {
    id: idOf(meeting, subject),
    description: <TitleAndDay title={meeting.title} at={at} />,
    position: BESIDE_TABS,
    duration: Infinity,
    action: { label: getTranslator()('devices.ipc.meetingBusyConfirm'), onClick: onClosed },
  })
}

export const takeBack = (meeting: Meeting, subject: string): void =>
  void toast.dismiss(idOf(meeting, subject))

/** Names the day unless it is today: the user may come back after the weekend. */
function TitleAndDay({ title, at }: { title: string; at: Date }) {
  const [today, setToday] = useState(() => new Date().toDateString())
  useEffect(() => {
    const timer = setInterval(() => setToday(new Date().toDateString()), DAY_CHECK_MS)
    return () => clearInterval(timer)
  }, [])
  return (
    <>
      <span className="block truncate">{title}</span>
      {at.toDateString() !== today && at.toLocaleDateString(userLocale(), { dateStyle: 'medium' })}
    </>
  )
}

import { useMemo } from 'react'
import { useMatch } from 'react-router'
import type { MeetingListItem } from '../meeting-records'
import { assignVoices } from './speakers'
import { SpokenLine } from './SpokenLine'
import { MeetingVirtualLineList } from './MeetingVirtualLineList'

/** Pixels of a usual row: two lines of text, in the translation two more. */
const USUAL_HEIGHT = { transcript: 68, translation: 124 }

/** Everything that was said in a recorded meeting. */
export function SpokenLines({
  kind,
  meeting,
  active,
  outdated,
}: {
  kind: 'transcript' | 'translation'
  meeting: MeetingListItem
  /** False while its tab is hidden. */
  active: boolean
  /** New lines are being made that will replace these. */
  outdated: boolean
}) {
  const isPageShown = useMatch('/meetings') !== null
  const { transcript, translation } = meeting
  // A speaker has the same colour in both tabs, even when the translation leaves out another speaker.
  const voices = useMemo(() => assignVoices(translation, assignVoices(transcript)), [transcript, translation])
  return (
    <MeetingVirtualLineList
      id={`meeting-${kind}-scroller`}
      className={outdated ? 'scroll-over opacity-50' : 'scroll-over'}
      lines={meeting[kind]}
      estimatedRowHeight={USUAL_HEIGHT[kind]}
      active={active && isPageShown}
      renderRow={line => (
        <SpokenLine line={line} voice={voices.get(line.speaker)} translated={kind === 'translation'} />
      )}
    />
  )
}

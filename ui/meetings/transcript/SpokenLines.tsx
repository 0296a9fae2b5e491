import { useMemo } from 'react'
import { useTranslation } from 'react-i18next'
import type { MeetingListItem } from '../meeting-records'
import { usePageShown } from '../use-page-shown'
import { assignVoices } from './speakers'
import { SpokenLine, textOfLine } from './SpokenLine'
import { MeetingVirtualLineList } from './MeetingVirtualLineList'

/** Pixels of a usual row: two lines of text, in the translation two more. */
const USUAL_HEIGHT = { heard: 68, transcript: 68, translation: 124 }

/** Everything that was said in a recorded meeting. */
export function SpokenLines({
  kind,
  meeting,
  active,
  outdated,
  startsAtEnd,
}: {
  /** "heard": the live lines of a meeting that is still without its transcript. */
  kind: 'heard' | 'transcript' | 'translation'
  meeting: MeetingListItem
  /** False while its tab is hidden. */
  active: boolean
  /** New lines are being made that will replace these. */
  outdated: boolean
  startsAtEnd?: boolean
}) {
  const { t } = useTranslation()
  const isPageShown = usePageShown()
  const { heard = [], translation } = meeting
  const spoken = kind === 'heard' ? heard : meeting.transcript
  // A speaker has the same colour in both tabs, even when the translation leaves out another speaker.
  const voices = useMemo(() => assignVoices(translation, assignVoices(spoken)), [spoken, translation])
  return (
    <MeetingVirtualLineList
      id={`meeting-${kind === 'translation' ? kind : 'transcript'}-scroller`}
      className={outdated ? 'scroll-over opacity-50' : 'scroll-over'}
      lines={kind === 'translation' ? translation : spoken}
      startsAtEnd={startsAtEnd}
      estimatedRowHeight={USUAL_HEIGHT[kind]}
      active={active && isPageShown}
      textOf={line => textOfLine(line, kind === 'translation', t)}
      renderRow={line => (
        <SpokenLine line={line} voice={voices.get(line.speaker)} translated={kind === 'translation'} />
      )}
    />
  )
}

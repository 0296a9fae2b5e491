import { useMemo } from 'react'
import { useMatch } from 'react-router'
import type { MeetingTranscriptLine } from '../meeting-records'
import { assignVoices } from './speakers'
import { SpokenLine } from './SpokenLine'
import { MeetingVirtualLineList } from './MeetingVirtualLineList'

/** Two lines of text, and the same with two lines of translation: what people say at once. */
const USUAL_HEIGHT = { transcript: 68, translation: 124 }

/** Everything that was said in a recorded meeting. */
export function SpokenLines({
  kind,
  lines,
  active,
  outdated,
}: {
  kind: 'transcript' | 'translation'
  lines: MeetingTranscriptLine[]
  /** False while its tab is hidden. */
  active: boolean
  /** Others are being made in their place. */
  outdated: boolean
}) {
  const isPageShown = useMatch('/meetings') !== null
  const voices = useMemo(() => assignVoices(lines), [lines])
  return (
    <MeetingVirtualLineList
      id={`meeting-${kind}-scroller`}
      className={outdated ? 'scroll-over opacity-50' : 'scroll-over'}
      lines={lines}
      estimatedRowHeight={USUAL_HEIGHT[kind]}
      active={active && isPageShown}
      renderRow={line => (
        <SpokenLine line={line} voice={voices.get(line.speaker)} translated={kind === 'translation'} />
      )}
    />
  )
}

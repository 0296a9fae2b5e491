import { memo } from 'react'
import { useBottomPinnedScroll } from './use-bottom-pinned-scroll'
import type { LiveTranscriptLine } from '../live-lines'
import { selectLiveSessionId, useLiveMeetingStore } from '../live-meeting-store'
import type { Voices } from '../transcript/speakers'
import { SpokenLine } from '../transcript/SpokenLine'

/** Lines are drawn in blocks of this size. A new line redraws only its own block, not the whole meeting. */
const BLOCK = 50

/** What is being said, line by line. The list stays at its end until the reader scrolls away. */
export function LiveLines({
  kind,
  lines,
  active,
}: {
  kind: 'transcript' | 'translation'
  lines: readonly LiveTranscriptLine[]
  /** False while its tab is hidden. */
  active: boolean
}) {
  const sessionId = useLiveMeetingStore(selectLiveSessionId)
  const { scrollRef, contentRef } = useBottomPinnedScroll(`${sessionId}:live_${kind}:${active}`, {
    resize: 'instant',
  })
  const voices = useLiveMeetingStore(state => state.liveVoices)
  const blocks = []
  for (let start = 0; start < lines.length; start += BLOCK) {
    blocks.push(
      <Block
        key={start}
        lines={lines.slice(start, start + BLOCK)}
        voices={voices}
        translated={kind === 'translation'}
      />,
    )
  }
  return (
    <div ref={scrollRef} role="document" className="scroll scroll-over [overflow-anchor:none]">
      <div ref={contentRef} className="column live-lines">
        {blocks}
      </div>
    </div>
  )
}

interface BlockProps {
  lines: readonly LiveTranscriptLine[]
  voices: Voices
  translated: boolean
}

const Block = memo(
  function Block({ lines, voices, translated }: BlockProps) {
    return (
      <div className="lines live-block">
        {lines.map(line => (
          <SpokenLine key={line.id} line={line} voice={voices.get(line.speaker)} translated={translated} />
        ))}
      </div>
    )
  },
  // `voices` needn't be compared: a speaker keeps the colour of their first line.
  (before, now) =>
    before.lines.length === now.lines.length &&
    before.translated === now.translated &&
    before.lines.every((line, index) => line === now.lines[index]),
)

import { number, text } from '../../base/read-record'
import { formatElapsedMinutes } from '../format-elapsed-minutes'
import { FINAL, type LiveTranscriptLine } from '../live-lines'
import type { CloudMessage } from '../connection/cloud-messages'

/** So many lines may have been spoken by the time that the first of them comes translated. */
const LATEST_LINES = 6
/** A smaller `Begin` may count from the beginning of the fragment itself, and be the same for different lines. */
const WITHIN_FRAGMENT_MS = 10_000

/**
 * Builds lines from the fragments of text that the cloud sends while somebody speaks. Each fragment refines the
 * newest line until a final fragment closes it. Spoken and translated lines may tell the same speech, which then stays
 * one line. Their times count from the first line.
 */
export class LiveLineBuilder {
  private startMs: number | undefined
  /** Lines that may still grow, or come again in the other message type. */
  private latest: HeardLine[] = []

  /**
   * Call this when the cloud is asked for lines anew. The next fragment then starts a new line, unless its `Begin` or
   * its first words are those of a line that is still being said, though it may be translated from now on.
   */
  cut(): void {
    this.latest = this.latest.filter(isOpen).map(heard => ({ ...heard, isCut: true }))
  }

  /** Undefined for a fragment that brings no new words. */
  add({ type, timestamp, data }: CloudMessage): LiveTranscriptLine | undefined {
    const record = (data ?? {}) as Record<string, unknown>
    const begin = record.Begin
    const fragment = { type, begin, text: toText(record.result), errCode: toText(record.errCode) }
    const growing = this.latest.find(heard => heard.type === type && isOpen(heard) && !heard.isCut)
    const known = growing ?? this.findSame(fragment)
    if (known && !growing && isBehind(fragment, known)) return undefined

    const atMs = toMs(timestamp)
    this.startMs ??= atMs
    const offsetMs = atMs !== undefined && this.startMs !== undefined ? atMs - this.startMs : Number(begin)
    const line: LiveTranscriptLine = {
      id: known?.line.id ?? nextLiveLineId(),
      speaker: toText(record.spkid),
      text: fragment.text,
      ...(type === 'translation_result' && { translation: toText(record.trans) }),
      time: known?.line.time ?? formatElapsedMinutes(Math.max(0, offsetMs || 0) / 1000),
      errCode: fragment.errCode,
    }
    this.keep({ ...fragment, line, isCut: false }, known)
    return line
  }

  /** The line that has the fragment's speech from another connection, or from the other message type. */
  private findSame(fragment: Fragment): HeardLine | undefined {
    // A translation comes later than the spoken lines.
    const lines = fragment.type === 'translation_result' ? this.latest : this.latest.slice(-1)
    return lines.find(heard => (isOpen(heard) || heard.type !== fragment.type) && isSame(fragment, heard))
  }

  private keep(heard: HeardLine, known: HeardLine | undefined): void {
    if (!known) {
      // What was cut off and doesn't go on now never will.
      const others = this.latest.filter(({ isCut, type }) => !isCut || type !== heard.type)
      this.latest = [...others, heard].slice(-LATEST_LINES)
      return
    }
    const isToldTwice = !isOpen(known)
    this.latest = this.latest.flatMap(other => (other !== known ? [other] : isToldTwice ? [] : [heard]))
  }
}

interface Fragment {
  /** Spoken or translated: the type of the message. */
  type: string
  /** Where in the speech it begins. */
  begin: unknown
  text: string
  errCode: string
}

/** A line, and the fragment that brought it as it is. */
interface HeardLine extends Fragment {
  line: LiveTranscriptLine
  /** The cloud was asked anew since. */
  isCut: boolean
}

const isOpen = ({ errCode }: Fragment): boolean => errCode !== FINAL

function isSame(fragment: Fragment, heard: HeardLine): boolean {
  if (fragment.begin === heard.begin && Number(fragment.begin) > WITHIN_FRAGMENT_MS) return true
  if (isOpen(fragment) && heard.text.startsWith(fragment.text)) return true
  return isOpen(heard) ? fragment.text.startsWith(heard.text) : fragment.text === heard.text
}

/** What comes again first has to catch up with what is there. */
const isBehind = (fragment: Fragment, heard: HeardLine): boolean =>
  isOpen(fragment) && (!isOpen(heard) || fragment.text.length < heard.text.length)

const toText = (value: unknown): string => text(value) ?? ''

/** The cloud counts in seconds or in milliseconds. */
function toMs(timestamp: unknown): number | undefined {
  const time = number(timestamp) ?? 0
  if (time <= 0) return undefined
  return Math.floor(time < 1e12 ? time * 1000 : time)
}

let lineCount = 0

/** Unique as long as the page lives. */
function nextLiveLineId(): string {
  lineCount += 1
  return `${Date.now()}-${lineCount}`
}

import { number, text } from '../../base/read-record'
import { formatElapsedMinutes } from '../format-elapsed-minutes'
import { FINAL, type LiveTranscriptLine } from '../live-lines'
import type { CloudMessage } from '../connection/cloud-messages'

/** So many lines may have been spoken by the time that the first of them comes translated. */
const LATEST_LINES = 6

/**
 * Builds lines from the fragments of text that the cloud sends while somebody speaks. Each fragment refines the newest
 * line of its message type until a final fragment closes it. When a translation is switched on or off, the same words
 * may come in both types: they stay one line. The times of all lines count from the first one.
 */
export class LiveLineBuilder {
  private startMs: number | undefined
  /** The lines that were heard last, the oldest first. */
  private latest: HeardLine[] = []

  /**
   * Call this when the cloud is asked for lines anew. Somebody may have begun another sentence by the time of the next
   * fragment, which then only goes on with a line that has its `Begin` or its first words.
   */
  cut(): void {
    this.latest = this.latest.map(heard => ({ ...heard, isCut: true }))
  }

  /** Undefined for a fragment that brings no new words. */
  add({ type, timestamp, data }: CloudMessage): LiveTranscriptLine | undefined {
    const fragment = (data ?? {}) as Record<string, unknown>
    const begin = fragment.Begin
    const said = toText(fragment.result)
    const errCode = toText(fragment.errCode)
    const isTranslation = type === 'translation_result'
    const growing = this.latest.find(heard => heard.type === type && isOpen(heard) && !heard.isCut)
    // Other lines that may have the same words. A translation comes later than the spoken line, which may be closed.
    const others = this.latest.filter(heard => isOpen(heard) || (heard.type !== type && isTranslation))
    const same = others.find(
      heard =>
        (begin && begin === heard.begin) ||
        (isOpen(heard) ? said.startsWith(heard.line.text) : said === heard.line.text) ||
        (errCode !== FINAL && heard.line.text.startsWith(said)),
    )
    // What comes later has to catch up first. The words of a closed line may also begin another one.
    const isBehind = same && (!isOpen(same) || said.length < same.line.text.length)
    if (!growing && isBehind && errCode !== FINAL) return undefined

    const known = growing ?? same
    const atMs = toMs(timestamp)
    this.startMs ??= atMs
    const offsetMs = atMs !== undefined && this.startMs !== undefined ? atMs - this.startMs : Number(begin)
    const line: LiveTranscriptLine = {
      id: known?.line.id ?? nextLiveLineId(),
      speaker: toText(fragment.spkid),
      text: said,
      ...(isTranslation && { translation: toText(fragment.trans) }),
      time: known?.line.time ?? formatElapsedMinutes(Math.max(0, offsetMs || 0) / 1000),
      errCode,
    }
    const heard = { type, begin, line, isCut: false }
    if (known) {
      this.latest = this.latest.map(other => (other === known ? heard : other))
    } else {
      // What was cut off and doesn't go on now never will.
      const others = this.latest.filter(other => !isOpen(other) || !other.isCut || other.type !== type)
      this.latest = [...others, heard].slice(-LATEST_LINES)
    }
    return line
  }
}

/** A line, and the fragment that brought it as it is. */
interface HeardLine {
  /** Spoken or translated: the type of the message. */
  type: string
  /** Where in the speech it begins. */
  begin: unknown
  line: LiveTranscriptLine
  /** The cloud was asked anew since. */
  isCut: boolean
}

const isOpen = ({ line }: HeardLine): boolean => line.errCode !== FINAL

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

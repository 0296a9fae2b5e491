import { number, text } from '../../base/read-record'
import { formatElapsedMinutes } from '../format-elapsed-minutes'
import { FINAL, type LiveTranscriptLine } from '../live-lines'
import type { CloudMessage } from '../connection/cloud-messages'

/** So many lines may have been spoken by the time that the first of them comes translated. */
const LATEST_LINES = 6
const TRANSLATION = 'translation_result'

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
    const { Begin: begin, result, trans, spkid, errCode } = (data ?? {}) as Record<string, unknown>
    const said = toText(result)
    const fragment = { type, begin, words: wordsOf(said), errCode: toText(errCode) }
    const growing = this.latest.find(heard => heard.type === type && isOpen(heard) && !heard.isCut)
    const same = growing ? undefined : this.findSame(fragment)
    if (same && isBehind(fragment, same)) return undefined

    const known = growing ?? same
    const atMs = toMs(timestamp)
    this.startMs ??= atMs
    const offsetMs = atMs !== undefined && this.startMs !== undefined ? atMs - this.startMs : Number(begin)
    const line: LiveTranscriptLine = {
      id: known?.line.id ?? nextLiveLineId(),
      speaker: toText(spkid),
      text: said,
      ...(type === TRANSLATION && { translation: toText(trans) }),
      time: known?.line.time ?? formatElapsedMinutes(Math.max(0, offsetMs || 0) / 1000),
      errCode: fragment.errCode,
    }
    this.keep({ ...fragment, line, isCut: false }, known)
    return line
  }

  /** The line that a fragment tells of, if it is there already, in either message type or from before a cut. */
  private findSame(fragment: Fragment): HeardLine | undefined {
    // The spoken words may also come a moment after their translation.
    const told = fragment.type === TRANSLATION ? this.latest : this.latest.slice(-1)
    const mayGoOn = (heard: HeardLine) =>
      isOpen(heard) || (heard.type !== fragment.type && told.includes(heard))
    return this.latest.find(heard => mayGoOn(heard) && hasSameWords(fragment, heard))
  }

  private keep(heard: HeardLine, known: HeardLine | undefined): void {
    if (known) {
      // Translations come in the order of the speech: none follows for the whole lines before this one.
      const isNowTranslated = heard.type === TRANSLATION && known.type !== TRANSLATION
      const place = isNowTranslated ? this.latest.indexOf(known) : 0
      this.latest = this.latest
        .filter((other, index) => index >= place || isOpen(other))
        .map(other => (other === known ? heard : other))
      return
    }
    // What was cut off and doesn't go on now never will.
    const others = this.latest.filter(other => !isOpen(other) || !other.isCut || other.type !== heard.type)
    this.latest = [...others, heard].slice(-LATEST_LINES)
  }
}

interface Fragment {
  /** Spoken or translated: the type of the message. */
  type: string
  /** Where in the speech it begins. */
  begin: unknown
  words: string
  errCode: string
}

/** A line, and the fragment that brought it as it is. */
interface HeardLine extends Fragment {
  line: LiveTranscriptLine
  /** The cloud was asked anew since. */
  isCut: boolean
}

const isOpen = ({ errCode }: Fragment): boolean => errCode !== FINAL

function hasSameWords(fragment: Fragment, heard: HeardLine): boolean {
  if (fragment.begin && fragment.begin === heard.begin) return true
  if (isOpen(fragment) && heard.words.startsWith(fragment.words)) return true
  return isOpen(heard) ? fragment.words.startsWith(heard.words) : fragment.words === heard.words
}

/** What comes again has to catch up first. The words of a closed line may also begin another one. */
const isBehind = (fragment: Fragment, heard: HeardLine): boolean =>
  isOpen(fragment) && (!isOpen(heard) || fragment.words.length < heard.words.length)

/**
 * A text as it is compared: signs and capitals often come only when a sentence is complete. A text of signs alone stays as it
 * is, since every line begins with an empty one.
 */
const wordsOf = (said: string): string => said.toLowerCase().replaceAll(/[^\p{L}\p{M}\p{N}]/gu, '') || said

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

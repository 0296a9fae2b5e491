import { number, text } from '../../base/read-record'
import { formatElapsedMinutes } from '../format-elapsed-minutes'
import { FINAL, type LiveTranscriptLine } from '../live-lines'
import type { CloudMessage } from '../connection/cloud-messages'

/**
 * Builds lines from the fragments of text that the cloud sends while somebody speaks. Each fragment refines the
 * newest line until a final fragment closes it. The times of spoken and translated lines count from the first line.
 */
export class LiveLineBuilder {
  private startMs: number | undefined
  /** The line that was heard last, spoken or translated. */
  private last: HeardLine | undefined
  /** How often the cloud was asked for lines. */
  private requests = 0

  /**
   * Call this when the cloud is asked for lines anew. The next fragment then starts a new line, unless its `Begin` or
   * its first words are those of the last line: somebody is still saying it, though it may be translated from now on.
   */
  cut(): void {
    this.requests += 1
  }

  /** Undefined for a fragment that brings no new words. */
  add({ type, timestamp, data }: CloudMessage): LiveTranscriptLine | undefined {
    const fragment = (data ?? {}) as Record<string, unknown>
    const atMs = toMs(timestamp)
    const begin = fragment.Begin
    const heard = {
      type,
      request: this.requests,
      begin,
      text: toText(fragment.result),
      errCode: toText(fragment.errCode),
    }
    const relation = this.last ? compare(heard, this.last) : 'new'
    if (relation === 'known') return undefined
    const growing = relation === 'more' ? this.last?.line : undefined
    this.startMs ??= atMs
    const offsetMs = atMs !== undefined && this.startMs !== undefined ? atMs - this.startMs : Number(begin)
    const line: LiveTranscriptLine = {
      id: growing?.id ?? nextLiveLineId(),
      speaker: toText(fragment.spkid),
      text: heard.text,
      ...(type === 'translation_result' && { translation: toText(fragment.trans) }),
      time: growing?.time ?? formatElapsedMinutes(Math.max(0, offsetMs || 0) / 1000),
      errCode: heard.errCode,
    }
    this.last = { ...heard, line }
    return line
  }
}

interface Fragment {
  /** Spoken or translated: the type of the message. */
  type: string
  /** The number of the request that it answers. */
  request: number
  /** Where in the speech it begins. */
  begin: unknown
  text: string
  errCode: string
}

/** A line, and the fragment that brought it as it is. */
interface HeardLine extends Fragment {
  line: LiveTranscriptLine
}

/** What a fragment brings: more of the last line, words that this line has already, or a new line. */
function compare(fragment: Fragment, last: HeardLine): 'more' | 'known' | 'new' {
  if (fragment.type === last.type) {
    if (last.errCode === FINAL) return 'new'
    if (fragment.request === last.request) return 'more'
  }
  // The same speech comes over another connection, or in the other kind.
  const isSamePlace = fragment.begin !== undefined && fragment.begin === last.begin
  if (isSamePlace || fragment.text.startsWith(last.text)) return 'more'
  // A translation comes later than the spoken line, and catches up with it.
  return fragment.errCode !== FINAL && last.text.startsWith(fragment.text) ? 'known' : 'new'
}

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

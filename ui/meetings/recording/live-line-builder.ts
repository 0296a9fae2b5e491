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
  /** The newest line of each message type since the last cut. Several types may have brought parts of one line. */
  private readonly newest = new Map<string, HeardLine>()
  /** The line that was heard last, spoken or translated. */
  private last: HeardLine | undefined

  /**
   * Call this when the cloud is asked for lines anew. The next fragment then starts a new line, unless its `Begin`
   * is that of the last line: somebody is still saying it, though it may be translated from now on.
   */
  cut(): void {
    this.newest.clear()
  }

  /** Undefined for a fragment without text. */
  add({ type, timestamp, data }: CloudMessage): LiveTranscriptLine | undefined {
    const fragment = (data ?? {}) as Record<string, unknown>
    if (!fragment.result) return undefined
    const atMs = toMs(timestamp)
    const begin = fragment.Begin
    const stillSaid = begin !== undefined && begin === this.last?.begin ? this.last : undefined
    const known = [this.newest.get(type), stillSaid].find(heard => heard && heard.line.errCode !== FINAL)
    const growing = known?.line
    this.startMs ??= atMs
    const offsetMs = atMs !== undefined && this.startMs !== undefined ? atMs - this.startMs : Number(begin)
    const line: LiveTranscriptLine = {
      id: growing?.id ?? nextLiveLineId(),
      speaker: toText(fragment.spkid),
      text: toText(fragment.result),
      ...(type === 'translation_result' && { translation: toText(fragment.trans) }),
      time: growing?.time ?? formatElapsedMinutes(Math.max(0, offsetMs || 0) / 1000),
      errCode: toText(fragment.errCode),
    }
    // Changed in place: the newest line of another type may be this one, too.
    this.last = Object.assign(known ?? {}, { line, begin })
    this.newest.set(type, this.last)
    return line
  }
}

interface HeardLine {
  line: LiveTranscriptLine
  /** Where in the speech it begins. */
  begin: unknown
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

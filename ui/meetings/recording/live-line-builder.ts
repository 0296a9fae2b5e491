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
  private cuts = 0
  /** The newest line of each message type, and where in the speech it begins. */
  private readonly newest = new Map<string, { line: LiveTranscriptLine; begin: unknown; cuts: number }>()

  /**
   * Call this when the cloud is asked for lines anew. The next fragment then starts a new line, unless its `Begin`
   * is that of the newest line.
   */
  cut(): void {
    this.cuts++
  }

  /** Undefined for a fragment without text. */
  add({ type, timestamp, data }: CloudMessage): LiveTranscriptLine | undefined {
    const fragment = (data ?? {}) as Record<string, unknown>
    if (!fragment.result) return undefined
    const atMs = toMs(timestamp)
    const { cuts } = this
    const begin = fragment.Begin
    const newest = this.newest.get(type)
    const isSame = newest?.cuts === cuts || (begin !== undefined && newest?.begin === begin)
    const growing = isSame && newest?.line.errCode !== FINAL ? newest?.line : undefined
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
    this.newest.set(type, { line, begin, cuts })
    return line
  }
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

import { nextLiveLineId } from '../live-meeting-store'
import type { LiveTranscriptLine } from '../live-lines'
import type { CloudMessage } from '../session/cloud-messages'

const FINAL = '0'

/**
 * Makes lines of the fragments that the cloud understands while somebody speaks: each refines the newest line
 * until a final one closes it. Spoken and translated lines share one clock that starts with the first of them.
 */
export class LiveLineBuilder {
  private startMs: number | undefined
  private readonly newest = new Map<string, LiveTranscriptLine>()

  /** What comes next is another line: the cloud is asked for other lines, and misses what is said meanwhile. */
  cut(): void {
    this.newest.clear()
  }

  /** Undefined for a fragment without text. */
  add({ type, timestamp, data }: CloudMessage): LiveTranscriptLine | undefined {
    const fragment = (data ?? {}) as Record<string, unknown>
    if (!fragment.result) return undefined
    const atMs = toMs(timestamp)
    const growing = this.newest.get(type)
    const isOpen = growing && String(growing.errCode) !== FINAL
    this.startMs ??= atMs
    const offsetMs =
      atMs !== undefined && this.startMs !== undefined ? atMs - this.startMs : Number(fragment.Begin)
    const line: LiveTranscriptLine = {
      id: isOpen ? growing.id : nextLiveLineId(),
      speaker: toText(fragment.spkid),
      text: toText(fragment.result),
      ...(type === 'translation_result' && { translation: toText(fragment.trans) }),
      time: isOpen ? growing.time : toClock(offsetMs),
      errCode: toText(fragment.errCode),
    }
    this.newest.set(type, line)
    return line
  }
}

const toText = (value: unknown): string =>
  typeof value === 'string' || typeof value === 'number' ? String(value) : ''

/** The cloud counts in seconds or in milliseconds. */
function toMs(timestamp: unknown): number | undefined {
  const time = typeof timestamp === 'string' || typeof timestamp === 'number' ? Number(timestamp) : NaN
  if (!Number.isFinite(time) || time <= 0) return undefined
  return Math.floor(time < 1e12 ? time * 1000 : time)
}

/** "75:03": minutes go on beyond the hour. */
function toClock(offsetMs: number): string {
  const seconds = Math.floor(Math.max(0, offsetMs || 0) / 1000)
  return [Math.floor(seconds / 60), seconds % 60].map(part => String(part).padStart(2, '0')).join(':')
}

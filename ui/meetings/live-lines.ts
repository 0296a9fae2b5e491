/** One line of the live transcript or translation. */
export interface LiveTranscriptLine {
  id: string
  /** The cloud's id of the speaker; "" when it knows none. */
  speaker: string
  text: string
  translation?: string
  /** "mm:ss" since the first live line of the meeting. */
  time: string
  /** "0" marks a final line; any other code one that still grows. */
  errCode: string | number
}

/** `errCode` of a line that won't change any more. */
export const FINAL = '0'

const FLUSH_MS = 16

/**
 * A list of live lines that takes bursts: lines wait in a queue and are merged together. A line that comes
 * again under its id replaces the earlier one in its place.
 */
export class LineList {
  private queue: LiveTranscriptLine[] = []
  /** Where each id stands in the list that `merge` answered last. */
  private positions = new Map<string, number>()

  add(line: LiveTranscriptLine): void {
    this.queue.push(line)
  }

  clear(): void {
    this.queue = []
    this.positions.clear()
  }

  /** The list with the waiting lines in it; the same list when none waits. */
  merge(lines: LiveTranscriptLine[]): LiveTranscriptLine[] {
    if (this.queue.length === 0) return lines
    const merged = [...lines]
    for (const line of this.queue) {
      const position = this.find(merged, line.id)
      if (position === undefined) {
        this.positions.set(line.id, merged.length)
        merged.push(line)
      } else {
        merged[position] = line
      }
    }
    this.queue = []
    return merged
  }

  private find(lines: LiveTranscriptLine[], id: string): number | undefined {
    const known = this.positions.get(id)
    if (known !== undefined && lines[known]?.id === id) return known
    if (known === undefined && this.positions.size === lines.length) return undefined
    // The given list isn't the last answer: note the places of its ids anew. Of equal ids the first counts.
    this.positions.clear()
    lines.forEach((line, index) => {
      if (!this.positions.has(line.id)) this.positions.set(line.id, index)
    })
    return this.positions.get(id)
  }
}

/** Runs `flush` once for everything that was scheduled within one frame's time. */
export class FlushTimer {
  private timer: ReturnType<typeof setTimeout> | undefined

  constructor(private readonly flush: () => void) {}

  schedule(): void {
    this.timer ??= setTimeout(() => {
      this.timer = undefined
      this.flush()
    }, FLUSH_MS)
  }

  cancel(): void {
    clearTimeout(this.timer)
    this.timer = undefined
  }
}

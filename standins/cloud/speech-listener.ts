import { speakingTime, type SpokenLine } from './sample-meetings/sample-meeting'
import { SAMPLE_RATE } from './speech'

/** The sample voices never pause longer within a line. */
const END_OF_LINE_MS = 700
const REPORT_EVERY_MS = 400
const BLOCK_SAMPLES = SAMPLE_RATE / 50
/** A 16-bit sample above this is speech: louder than a microphone's hiss, softer than a quiet voice. */
const LOUD = 400

/** A line that somebody is saying. */
export interface HeardLine {
  line: SpokenLine
  /** How much of it was said, from 0 to 1; 1 is the end. */
  share: number
}

/**
 * Recognises speech by knowing what will be said: whenever somebody begins to speak, it is the script's next line.
 * Silence brings nothing.
 */
export class SpeechListener {
  private heardSamples = 0
  private next = 0
  private current: { line: SpokenLine; loudAt: number; reportedAt: number } | undefined

  constructor(
    private readonly script: readonly SpokenLine[],
    private readonly language: string,
  ) {}

  /** Milliseconds of sound so far. */
  get position(): number {
    return (this.heardSamples * 1000) / SAMPLE_RATE
  }

  hear(samples: Int16Array): HeardLine[] {
    const heard: HeardLine[] = []
    for (let start = 0; start < samples.length; start += BLOCK_SAMPLES) {
      const block = samples.subarray(start, start + BLOCK_SAMPLES)
      const line = this.hearBlock(block.some(sample => Math.abs(sample) > LOUD))
      this.heardSamples += block.length
      if (line) heard.push(line)
    }
    return heard
  }

  /** Ends the line that is being said. */
  finish(): HeardLine | undefined {
    const line = this.current?.line
    this.current = undefined
    return line && { line, share: 1 }
  }

  private hearBlock(isLoud: boolean): HeardLine | undefined {
    const now = this.position
    if (!this.current) {
      const said = this.script[this.next]
      if (!isLoud || !said) return undefined
      this.next = (this.next + 1) % this.script.length
      this.current = { line: { ...said, at: Math.round(now) }, loudAt: now, reportedAt: now }
    }
    const { line, loudAt, reportedAt } = this.current
    const share = (now - line.at) / speakingTime(line.text[this.language] ?? '', this.language)
    if (isLoud) this.current.loudAt = now
    // Without any pause a line ends, too, after twice the time that it takes.
    if ((!isLoud && now - loudAt > END_OF_LINE_MS) || share > 2) return this.finish()
    if (now - reportedAt < REPORT_EVERY_MS) return undefined
    this.current.reportedAt = now
    return { line, share: Math.min(share, 0.95) }
  }
}

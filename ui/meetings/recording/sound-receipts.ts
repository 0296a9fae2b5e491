import { MEETING_PCM_SAMPLE_RATE, type Samples } from './meeting-dsp'

/** Louder than a microphone's hiss, softer than a quiet voice. */
const LOUD_PEAK = 0.0125
/** Somebody who speaks for so long without any live line isn't heard. */
const WITHOUT_LINE_MS = 10_000

/**
 * Knows which sound of a meeting has reached the cloud. A connection can die without a word, and takes sound as
 * before. But each live line is a receipt: what was sent before it has arrived.
 */
export class SoundReceipts {
  /** Loud sound since the last line. */
  private loudMs = 0
  private hadLine = false
  private arrivedUntil: Date
  /** Sound since then went into a connection that was probably dead. */
  private missingSince: Date | undefined

  constructor(private readonly now = () => new Date()) {
    this.arrivedUntil = now()
  }

  /** Takes note of sound that was sent, and answers which connection is to be opened anew, if any. */
  send(samples: Samples): 'lines' | 'meeting' | undefined {
    if (!samples.some(sample => Math.abs(sample) > LOUD_PEAK)) return undefined
    const before = this.loudMs
    this.loudMs += (samples.length * 1000) / MEETING_PCM_SAMPLE_RATE
    const passes = (limit: number) => before < limit && this.loudMs >= limit
    // The lines' connection comes first, since no sound is lost with it.
    if (passes(WITHOUT_LINE_MS)) return 'lines'
    // Before the first line, perhaps nobody speaks at all: music is loud, too.
    return this.hadLine && passes(2 * WITHOUT_LINE_MS) ? 'meeting' : undefined
  }

  /** The cloud takes the meeting's sound over a new connection. */
  bind(): void {
    if (this.hadLine && this.loudMs >= WITHOUT_LINE_MS) this.missingSince ??= this.arrivedUntil
    this.arrivedUntil = this.now()
  }

  /** A live line has come. If a new connection has brought the lines back, answers since when speech may be missing. */
  receive(): Date | undefined {
    this.hadLine = true
    return this.settle()
  }

  /** The connection has surely died. Answers since when speech may be missing. */
  lose(): Date {
    const { arrivedUntil } = this
    return this.settle() ?? arrivedUntil
  }

  private settle(): Date | undefined {
    const { missingSince } = this
    this.missingSince = undefined
    this.loudMs = 0
    this.arrivedUntil = this.now()
    return missingSince
  }
}

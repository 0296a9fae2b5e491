import { MEETING_PCM_SAMPLE_RATE, type Samples } from './meeting-dsp'

/** Louder than a microphone's hiss, softer than a quiet voice. */
const LOUD_PEAK = 0.0125
/** Somebody who speaks for so long without any live line isn't heard, unless lines turn out to be rare. */
const WITHOUT_LINE_MS = 10_000
/** The user isn't warned of a shorter loss. Live lines come later than what is said, but not by so much. */
const FEW_WORDS_MS = 2000
/** Short losses that follow one another so closely count as one: a network that comes and goes takes many words. */
const SAME_LOSS_MS = 60_000
/** Where no line can come for so long, only the latest sound is doubted. */
const WITHOUT_RECEIPTS_MS = 60_000

/**
 * Knows which sound of a meeting has reached the cloud. A connection can die without a word, and takes sound as
 * before. But each live line is a receipt: what was sent before it has arrived.
 */
export class SoundReceipts {
  /** Loud sound since the last line. */
  private loudMs = 0
  /** A line has come. Before, perhaps nobody speaks at all: music is loud, too. */
  private isSpeech = false
  /** So much loud sound without a line is suspicious. */
  private patienceMs = WITHOUT_LINE_MS
  private arrivedUntil: Date
  /** Since then no line can come: the cloud refuses this user's login for them, for example. */
  private deafSince: Date | undefined
  /** Sound since then went into a connection that was probably dead. */
  private missingSince: Date | undefined
  /** Loud sound over the present connection that could have brought a line, and didn't. */
  private wordlessMs = 0
  /** Since then no sound is sent. */
  private heldSince: Date | undefined
  /** Sound that was held back lately, too little to tell the user. */
  private shortLoss: { since: Date; until: Date; ms: number } | undefined

  constructor(private readonly now = () => new Date()) {
    this.arrivedUntil = now()
  }

  /** Takes note of sound that was sent, and answers which connection is to be opened anew, if any. */
  send(samples: Samples, canLinesCome: boolean): 'lines' | 'meeting' | undefined {
    if (canLinesCome) this.deafSince = undefined
    else this.doWithoutReceipts()
    if (!samples.some(sample => Math.abs(sample) > LOUD_PEAK)) return undefined
    const before = this.loudMs
    const ms = (samples.length * 1000) / MEETING_PCM_SAMPLE_RATE
    if (canLinesCome) this.wordlessMs += ms
    // The meeting's own connection is suspected only when another one of the lines has brought none either.
    if (canLinesCome || before < this.patienceMs) this.loudMs += ms
    const passes = (limit: number) => before < limit && this.loudMs >= limit
    // The lines' connection comes first, since no sound is lost with it.
    if (passes(this.patienceMs)) return 'lines'
    return this.isSpeech && passes(2 * this.patienceMs) ? 'meeting' : undefined
  }

  /**
   * Without receipts a dead connection shows only by sound that doesn't leave the computer. The system first takes half
   * a minute of speech for it, so what was sent before the latest minute has arrived.
   */
  private doWithoutReceipts(): void {
    const now = this.now()
    this.deafSince ??= now
    const earlier = new Date(now.getTime() - WITHOUT_RECEIPTS_MS)
    if (this.deafSince <= earlier && this.arrivedUntil < earlier) this.arrivedUntil = earlier
  }

  /** Sound is held back, and thereby lost, until `release`. */
  hold(): void {
    this.heldSince = this.now()
  }

  /** Sound is sent again. Answers since when speech may be missing. */
  release(): Date | undefined {
    const { heldSince, shortLoss } = this
    if (!heldSince) return undefined
    const until = this.now()
    const goesOn = shortLoss && heldSince.getTime() - shortLoss.until.getTime() < SAME_LOSS_MS
    const { since, ms: earlierMs } = goesOn ? shortLoss : { since: heldSince, ms: 0 }
    // The computer's clock may have been set back meanwhile.
    const ms = earlierMs + Math.max(0, until.getTime() - heldSince.getTime())
    const isLong = ms >= FEW_WORDS_MS
    this.heldSince = undefined
    this.shortLoss = isLong ? undefined : { since, until, ms }
    return isLong ? since : undefined
  }

  /** The cloud takes the meeting's sound over a new connection. `isDelivered`: it has got all that was sent before. */
  bind(isDelivered: boolean): void {
    if (isDelivered) this.trust()
    else this.doubt()
    this.arrivedUntil = this.now()
    this.wordlessMs = 0
  }

  /** A live line has come. If a new connection has brought the lines back, answers since when speech may be missing. */
  receive(): Date | undefined {
    this.isSpeech = true
    return this.settle(true)
  }

  /** The connection has surely died. Answers since when speech may be missing. */
  lose(): Date {
    const { arrivedUntil } = this
    return this.settle(false) ?? arrivedUntil
  }

  /** The meeting is over. Its connection may have died before, and with it what was sent lately. */
  end(isConnectionDead: boolean): Date | undefined {
    if (isConnectionDead) this.doubt()
    return this.settle(!isConnectionDead) ?? this.release()
  }

  /** All sound has arrived. If it has brought no line for long, lines are rare in this meeting, or it was no speech. */
  private trust(): void {
    if (this.loudMs >= 2 * this.patienceMs) {
      this.patienceMs *= 2
      this.isSpeech = false
    }
    this.loudMs = 0
  }

  /** The connection is no more, or doesn't answer: sound without a receipt may be lost. */
  private doubt(): void {
    if (this.loudMs >= FEW_WORDS_MS) this.missingSince ??= this.arrivedUntil
  }

  private settle(isConnectionAlive: boolean): Date | undefined {
    // What brings no line over a living connection either is no speech but music, for example.
    const isMusic = isConnectionAlive && this.wordlessMs >= WITHOUT_LINE_MS
    const missingSince = isMusic ? undefined : this.missingSince
    this.missingSince = undefined
    this.loudMs = this.wordlessMs = 0
    this.arrivedUntil = this.now()
    return missingSince
  }
}

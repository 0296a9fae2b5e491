import { readJsonFile, sharedFile, writeJsonFile } from '../json-file'

/** How the runtime misbehaves, from its next launch on. */
export interface Moods {
  /** Lines on stderr at each launch. */
  lines: string[]
  /** Ends at once, with this code. */
  exitCode?: number
  /** How long it needs until it listens. */
  startMs: number
  /** False: accepts connections and never says a word. */
  challenges: boolean
  /** Refuses every connection, with this text. */
  refusal: string
  /** False: lets clients in and answers none of their requests. */
  answers: boolean
  ignoresSigterm: boolean
  /** Closes each connection so long after letting it in; 0: never. */
  closesAfterMs: number
  /** How long its agents take for a word. */
  wordMs: number
  /**
   * How its agents answer from now on. "silent": not at all. "fails": the model refuses in mid-answer. "trailsOff":
   * nobody says that the answer is complete. "dies": the gateway ends in mid-answer.
   */
  agent: 'well' | 'silent' | 'fails' | 'trailsOff' | 'dies'
}

const GOOD: Moods = {
  lines: [],
  startMs: 0,
  challenges: true,
  refusal: '',
  answers: true,
  ignoresSigterm: false,
  closesAfterMs: 0,
  wordMs: 30,
  agent: 'well',
}

export const readMoods = (): Moods => ({
  ...GOOD,
  ...readJsonFile<Partial<Moods>>(sharedFile('runtime'), {}),
})

/** Replaces all moods. `folder` is the runtime's folder for temporary files, where that isn't ours. */
export const setMoods = (moods: Partial<Moods>, folder?: string): void =>
  writeJsonFile(sharedFile('runtime', folder), moods)

import { readJsonFile, sharedFile, writeJsonFile } from '../json-file'

/** How the runtime misbehaves, from its next launch on. */
export interface Moods {
  /** Lines that the gateway writes to stderr at each launch. */
  lines: string[]
  /** The gateway ends at once, with this exit code. */
  exitCode?: number
  /** How long the gateway takes until it listens. */
  startMs: number
  /** How many clients the gateway turns away before its start is complete. They may ask again. */
  refusals: number
  /** Why the gateway can't start again within its process. Empty: it can. */
  restartFailure: string
  /** False: the gateway accepts connections and never sends anything. */
  challenges: boolean
  /** The gateway refuses every connection with this text, unless the text is empty. */
  refusal: string
  /** False: the gateway lets clients in and answers none of their requests. */
  answers: boolean
  /** How long the gateway takes to end when it is asked to. */
  endMs: number
  /** False: the runtime can't reach the registry of its plugins. */
  fetchesPlugins: boolean
  /** The gateway closes each connection this long after letting the client in; 0: never. */
  closesAfterMs: number
  /** How long agents take to write a word. */
  wordMs: number
  /**
   * How agents answer from now on. "silent": not at all. "hesitates": the first try in each session fails before it has
   * begun. "fails": the model refuses in mid-answer. "trailsOff": no event says that the answer is complete. "dies": the
   * gateway ends in mid-answer. "rewords": the record holds the answer in other words.
   */
  agent: 'well' | 'silent' | 'hesitates' | 'fails' | 'trailsOff' | 'dies' | 'rewords'
}

const GOOD: Moods = {
  lines: [],
  startMs: 0,
  refusals: 1,
  restartFailure: '',
  challenges: true,
  refusal: '',
  answers: true,
  endMs: 0,
  fetchesPlugins: true,
  closesAfterMs: 0,
  wordMs: 30,
  agent: 'well',
}

export const readMoods = (): Moods => ({
  ...GOOD,
  ...readJsonFile<Partial<Moods>>(sharedFile('runtime'), {}),
})

/** Replaces all moods. `folder` is the runtime's folder for temporary files, if this process has another. */
export const setMoods = (moods: Partial<Moods>, folder?: string): void =>
  writeJsonFile(sharedFile('runtime', folder), moods)

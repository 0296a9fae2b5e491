/** What a recording hears. */
export type Hearing =
  | { is: 'hears' }
  /** There is no microphone: only silence is recorded, and what the computer plays. */
  | { is: 'silent'; since: Date }
  /** Nothing is recorded: the audio engine delivers not even silence. */
  | { is: 'lost'; since: Date }

/** A recording is looked after once in this time. The numbers below count such looks. */
export const LOOK_EVERY_MS = 1000
/** Another microphone is opened in less time. */
const UNTIL_SILENT = 2
/** Sound comes late after sleep or on a busy page, so one look that finds none proves nothing. */
const UNTIL_LOST = 5
/** A sound server that is being restarted needs some time. */
const UNTIL_REMEDY = 3
const BETWEEN_REMEDIES = 2
const BETWEEN_RESTARTS = 10

/** What a look finds. */
export interface Found {
  /** Whether blocks of sound, or of silence, have come since the last look. The audio engine reports some failures. */
  sound: 'comes' | 'missing' | 'failed'
  hasMicrophone: boolean
}

export interface Watch {
  hearing: Hearing
  /** The last look that has found everything in order. */
  wellAt: Date
  /** Looks since then. */
  looks: number
  /** Looks in a row that have found no sound. */
  emptyLooks: number
}

export const allIsWell = (now: Date): Watch => ({
  hearing: { is: 'hears' },
  wellAt: now,
  looks: 0,
  emptyLooks: 0,
})

export function afterLook(before: Watch, { sound, hasMicrophone }: Found, now: Date): Watch {
  const comes = sound === 'comes'
  if (comes && hasMicrophone) return allIsWell(now)
  const { wellAt: since } = before
  const looks = before.looks + 1
  const emptyLooks = comes ? 0 : before.emptyLooks + 1
  let { hearing } = before
  if (comes && looks >= UNTIL_SILENT) hearing = { is: 'silent', since }
  // Without a microphone a failure is no news, and may come from a restart of ours.
  const isNews = sound === 'failed' && hearing.is === 'hears'
  if (isNews || emptyLooks >= UNTIL_LOST) hearing = { is: 'lost', since }
  return { hearing, wellAt: since, looks, emptyLooks }
}

/** Whether it is time to open again what isn't heard. */
export const isRemedyDue = ({ looks }: Watch): boolean =>
  looks >= UNTIL_REMEDY && (looks - UNTIL_REMEDY) % BETWEEN_REMEDIES === 0

/**
 * Whether that takes another audio process of the browser. When the sound server is restarted, the present one keeps
 * its dead connection and finds no device any more. So does one that was started before the server was back.
 */
export const isRestartDue = ({ looks }: Watch, { sound }: Found, hasDevices: boolean): boolean =>
  (looks - UNTIL_REMEDY) % BETWEEN_RESTARTS === 0 && (sound === 'failed' || !hasDevices)

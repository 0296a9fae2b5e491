import { time } from '../../base/read-record'

/** Timestamps below this one are in seconds, the others in milliseconds. */
const FIRST_MILLISECONDS = 1_000_000_000_000

/** The runtime writes seconds, milliseconds or a date's text. 0 for everything else. */
export function readRuntimeTime(value: unknown): number {
  const read = time(value) ?? 0
  const milliseconds = read < FIRST_MILLISECONDS ? read * 1000 : read
  return Math.max(0, milliseconds)
}

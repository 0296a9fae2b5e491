import { storeInPage } from '../../base/page-storage'
import { mapOf, number } from '../../base/read-record'
import { isMainSession } from './session-keys'
import type { ChatSession } from './session-list'

const KEY = 'ternwick-deleted-talks'
/** The gateway confirms a deletion within this time. */
const REPLY_MS = 60_000

/** When each of these talks was deleted (ms). */
function readDeletions(): Record<string, number> {
  try {
    return mapOf(number)(JSON.parse(localStorage.getItem(KEY) ?? '{}')) ?? {}
  } catch {
    return {} // damaged
  }
}

/** Notes a deletion that the gateway's list doesn't tell: an agent's main talk can only be emptied, and stays there. */
export function noteDeletion(key: string): void {
  if (isMainSession(key)) storeInPage(KEY, JSON.stringify({ ...readDeletions(), [key]: Date.now() }))
}

/** Whether the deletion was the last that has happened in the talk. The clock may have been set back since. */
export function isDeleted({ key, updatedAt }: ChatSession): boolean {
  const deletedAt = isMainSession(key) && readDeletions()[key]
  if (!deletedAt || !updatedAt) return false
  return updatedAt <= deletedAt && updatedAt > deletedAt - REPLY_MS
}

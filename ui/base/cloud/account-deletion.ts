import { fieldsOf, flag, number } from '../read-record'

/** The cloud deletes the account's meetings and unbinds its kits before it answers. */
export const DELETION_TIMEOUT_MS = 60_000
/** An account that has answered after the request is deleted within this time, or lives on. */
const LATEST_END_MS = 120_000
/** If the account hasn't answered since the request, a refusal after this time may just mean an expired login. */
const LATEST_GUESS_MS = 86_400_000

/** The deletion of the account, from the request until its user has read that it is gone. */
export type AccountDeletion =
  | { is: 'none' }
  /** The cloud hasn't answered yet, or its answer got lost. `hasLived`: the profile was loaded after the request. */
  | { is: 'asked' | 'unanswered'; at: number; hasLived: boolean }
  | { is: 'done'; at: number }

export const NO_DELETION: AccountDeletion = { is: 'none' }
export const askedAt = (at: number): AccountDeletion => ({ is: 'asked', at, hasLived: false })

/** "unanswered": nobody knows whether the request, or only its answer, got lost. */
export type RequestOutcome = 'done' | 'refused' | 'unanswered'

/** The request of that time is over. Meanwhile its user may have been told, or another one may have signed in. */
export function afterRequest(
  deletion: AccountDeletion,
  at: number,
  outcome: RequestOutcome,
): AccountDeletion {
  if (deletion.is !== 'asked' || deletion.at !== at) return deletion
  if (outcome === 'unanswered') return { ...deletion, is: outcome }
  return outcome === 'done' ? { is: outcome, at } : NO_DELETION
}

/** The profile was loaded: the account lives, unless the cloud is still at work on the deletion. */
export function afterProfile(deletion: AccountDeletion, now: number): AccountDeletion {
  if (deletion.is === 'none' || deletion.is === 'done') return deletion
  const isOver = deletion.is === 'unanswered' && now >= deletion.at + DELETION_TIMEOUT_MS
  return isOver ? NO_DELETION : { ...deletion, hasLived: true }
}

/** The cloud has refused the session's token: the account is gone, or only the session has expired. */
export function afterTokenRefusal(deletion: AccountDeletion, now: number): AccountDeletion {
  if (deletion.is === 'none' || deletion.is === 'done') return deletion
  const { at, hasLived } = deletion
  return now < at + (hasLived ? LATEST_END_MS : LATEST_GUESS_MS) ? { is: 'done', at } : NO_DELETION
}

interface Stored {
  /** 0 when no deletion was asked for, or when the account has survived it. */
  deletionAskedAt: number
  hasLivedSince: boolean
}
const readStored = fieldsOf<Stored>({ deletionAskedAt: number, hasLivedSince: flag })

export const storedDeletion = (deletion: AccountDeletion): Stored => ({
  deletionAskedAt: deletion.is === 'none' ? 0 : deletion.at,
  hasLivedSince: 'hasLived' in deletion && deletion.hasLived,
})

/** A page that was closed during a deletion hears no answer. */
export function restoredDeletion(stored: unknown, isDone: boolean): AccountDeletion {
  const { deletionAskedAt: at = 0, hasLivedSince: hasLived = false } = readStored(stored) ?? {}
  if (isDone) return { is: 'done', at }
  return at === 0 ? NO_DELETION : { is: 'unanswered', at, hasLived }
}

import { errorText } from '#contract/error-text'
import { findReason, type Reason } from '#contract/reasons'
import { getTranslator } from '../i18n/i18n'

/** The reason of a failure, in words for the user. */
export const errorWords = (error: unknown): string => knownWords(error) ?? withoutKind(error)

/** As `errorWords`; undefined for a reason that has no text in the user's language. */
export function knownWords(error: unknown): string | undefined {
  const found = findReason(withoutKind(error))
  if (!found) return undefined
  // "Connection error: fetch failed": where the reason behind a reason is known, it says more.
  return knownWords(found.values.reason ?? '') ?? getTranslator('reasons')(found.reason, found.values)
}

export const isReason = (error: unknown, reason: Reason): boolean =>
  findReason(withoutKind(error))?.reason === reason

/** Removes the "Error: " or "TypeError: " that the service process puts before a message. */
export const withoutKind = (error: unknown): string => errorText(error).replace(/^(\w*Error: )+/, '')

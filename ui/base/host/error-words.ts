import { errorText } from '#contract/error-text'
import { getTranslator } from '../i18n/i18n'
import { KNOWN_REASONS } from './known-reasons'

/** The reason of a failure, in words for the user. */
export const errorWords = (error: unknown): string => knownWords(error) ?? withoutKind(error)

/** As `errorWords`; undefined for a reason that has no text in the user's language. */
export function knownWords(error: unknown): string | undefined {
  const words = withoutKind(error)
  for (const [reason, key] of KNOWN_REASONS) {
    const found = reason.exec(words)
    if (found) return getTranslator()(key, found.groups)
  }
  return undefined
}

/** Removes the "Error: " or "TypeError: " that the service process puts before a message. */
export const withoutKind = (error: unknown): string => errorText(error).replace(/^(\w*Error: )+/, '')

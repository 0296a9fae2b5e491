import { errorText } from '#contract/error-text'
import { getTranslator } from '../i18n/i18n'

/** Errors of the service process and the gateway, and the texts that users read instead. Named groups go into the text. */
const KNOWN_REASONS = [
  [/^Gateway not connected/, 'gateway.warning'],
  [/^RPC timeout: /, 'errors.timeout'],
  [/^(?<path>.+) holds no valid JSON$/, 'errors.invalidJson'],
  [/^(?<path>.+) is read-only$/, 'errors.readOnlyFile'],
  [/^(?<path>.+) isn’t encoded in UTF-8$/, 'errors.otherEncoding'],
  [/^A quote is left open in (?<path>.+)$/, 'errors.openQuote'],
] as const

/** The reason of a failure, in words for the user. */
export function errorWords(error: unknown): string {
  const words = withoutKind(error)
  for (const [reason, key] of KNOWN_REASONS) {
    const found = reason.exec(words)
    if (found) return getTranslator()(key, found.groups)
  }
  return words
}

/** Removes the "Error: " that the service process puts before a message. */
export const withoutKind = (error: unknown): string => errorText(error).replace(/^(Error: )+/, '')

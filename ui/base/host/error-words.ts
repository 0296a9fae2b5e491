import { errorText } from '#contract/error-text'
import { getTranslator } from '../i18n/i18n'

/** How the errors of a gateway that doesn't answer begin, and the texts that users read instead. */
const SILENT_GATEWAY = [
  ['Gateway not connected', 'gateway.warning'],
  ['RPC timeout: ', 'errors.timeout'],
] as const

/** The reason of a failure, in words for the user. */
export function errorWords(error: unknown): string {
  const words = withoutKind(error)
  const silence = SILENT_GATEWAY.find(([start]) => words.startsWith(start))
  return silence ? getTranslator()(silence[1]) : words
}

/** Removes the "Error: " that the service process puts before a message. */
export const withoutKind = (error: unknown): string => errorText(error).replace(/^(Error: )+/, '')

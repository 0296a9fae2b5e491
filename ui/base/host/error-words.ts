import { errorText } from '#contract/error-text'
import { getTranslator } from '../i18n/i18n'

/** What the gateway's connection says when nobody answers there, and how people are told. */
const SILENT_GATEWAY = [
  ['Gateway not connected', 'gateway.warning'],
  ['RPC timeout: ', 'errors.timeout'],
] as const

/** Why something failed, for people. */
export function errorWords(error: unknown): string {
  const words = withoutKind(error)
  const silence = SILENT_GATEWAY.find(([start]) => words.startsWith(start))
  return silence ? getTranslator()(silence[1]) : words
}

/** The service process puts the error's kind before its words. */
export const withoutKind = (error: unknown): string => errorText(error).replace(/^(Error: )+/, '')

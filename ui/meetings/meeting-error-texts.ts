import type { TFunction } from 'i18next'
import { toast } from '../base/chrome/toast'
import { isCanceledOrHandledError, isHttpApiError, isNetworkFailureError } from '../base/cloud/http-api-error'
import { networkErrorText } from '../base/cloud/request-failures'
import { getTranslator, i18n } from '../base/i18n/i18n'

export const extractBizCode = (error: unknown): number | undefined =>
  isHttpApiError(error) ? error.bizCode : undefined

/** A failed request in one line for the user. */
export function describeMeetingError(error: unknown, t: TFunction): string {
  const key = `devices.ipc.httpBizError.${extractBizCode(error)}`
  if (i18n.exists(key)) return t(key)
  if (isNetworkFailureError(error)) return networkErrorText()
  if (!(error instanceof Error)) return String(error)
  return isScriptFaultMessage(error.message) ? t('devices.ipc.httpBizErrorNetwork') : error.message
}

/** Tells the user why a request failed, unless they know already. `key` names a text with a place for the reason. */
export function toastFailure(key: string, error: unknown): void {
  const t = getTranslator()
  if (!isCanceledOrHandledError(error))
    toast.error(t(`devices.ipc.${key}`, { message: describeMeetingError(error, t) }))
}

/** JavaScript's own errors after a missing or broken answer. They would tell the user nothing. */
const SCRIPT_FAULTS = [
  'cannot read properties of null',
  'cannot read properties of undefined',
  'unexpected end of json input',
  'unexpected token',
]
const isScriptFaultMessage = (message: string): boolean =>
  SCRIPT_FAULTS.some(fault => message.toLowerCase().includes(fault))

const DICTIONARY_KEY = /^devices\.ipc\.[a-z0-9.]+$/i
const BARE_KEY = /^[a-z][a-z0-9]*$/i

/** Why a summary or a mind map failed: the cloud names a text of the dictionary, or writes one itself. */
export function describeIntelError(stored: string | undefined, t: TFunction): string {
  const text = stored?.trim() ?? ''
  const failed = t('devices.ipc.meetingDetailIntelFailed')
  if (!text) return failed
  if (!DICTIONARY_KEY.test(text) && !BARE_KEY.test(text)) return text
  const key = DICTIONARY_KEY.test(text) ? text : `devices.ipc.${text}`
  // This text has a place for the cloud's message, and there is none.
  if (key === 'devices.ipc.meetingSummaryGenerateTriggerFailed') return failed
  return typeof i18n.getResource('en', 'common', key) === 'string' ? t(key) : failed
}

import { errorText } from '#contract/error-text'
import { getTranslator } from '../i18n/i18n'
import { errorWords } from './error-words'

export type ApiErrorCode =
  | 'AUTH_INVALID'
  | 'TIMEOUT'
  | 'RATE_LIMIT'
  | 'PERMISSION'
  | 'CHANNEL_UNAVAILABLE'
  | 'NETWORK'
  | 'CONFIG'
  | 'GATEWAY'
  | 'UNKNOWN'

/** Context that grows as the error passes outward: transport, channel, path, attempt… */
type ApiErrorDetails = Record<string, unknown>

/** The error that every failed request to the service process throws. */
export class ApiRequestError extends Error {
  override readonly name = 'ApiRequestError'

  constructor(
    message: string,
    readonly code: ApiErrorCode,
    cause?: unknown,
    readonly details: ApiErrorDetails = {},
  ) {
    super(message, { cause })
  }
}

const isWorkspaceInitializing = (text: string) =>
  text.includes('workspace is still initializing') ||
  ['workspace-state.json', 'rename', 'enoent'].every(word => text.includes(word))

/** The first row with a word that the text contains decides. */
const CODE_BY_WORDS: [ApiErrorCode, string[]][] = [
  [
    'CHANNEL_UNAVAILABLE',
    ['invalid ipc channel', 'no handler registered', 'window is not defined', 'unsupported'],
  ],
  ['AUTH_INVALID', ['invalid authentication', 'unauthorized', 'auth failed', '401']],
  ['TIMEOUT', ['timeout', 'timed out', 'abort']],
  ['RATE_LIMIT', ['rate limit', '429']],
  ['PERMISSION', ['permission', 'forbidden', 'denied', '403']],
  ['NETWORK', ['network', 'fetch', 'econnrefused', 'econnreset', 'enotfound']],
  ['GATEWAY', ['gateway']],
  ['CONFIG', ['config', 'invalid', 'validation', '400']],
]

export function classifyApiErrorMessage(message: string): ApiErrorCode {
  const text = message.toLowerCase()
  if (isWorkspaceInitializing(text)) return 'CONFIG'
  return CODE_BY_WORDS.find(([, words]) => words.some(word => text.includes(word)))?.[0] ?? 'UNKNOWN'
}

const readable = (message: string) =>
  isWorkspaceInitializing(message.toLowerCase()) ? getTranslator()('errors.workspaceInitializing') : message

/** Any thrown value as an `ApiRequestError`; one that already is gains the new details. */
export function toApiRequestError(error: unknown, details: ApiErrorDetails = {}): ApiRequestError {
  if (error instanceof ApiRequestError)
    return new ApiRequestError(readable(error.message), error.code, error.cause ?? error, {
      ...error.details,
      ...details,
    })
  const message = errorText(error)
  return new ApiRequestError(readable(message), classifyApiErrorMessage(message), error, details)
}

export function describeApiError(error: unknown): string {
  const { code, message } = error instanceof ApiRequestError ? error : toApiRequestError(error)
  return code === 'UNKNOWN' && message ? errorWords(message) : getTranslator()(`errors.service.${code}`)
}

import { errorText } from '#contract/error-text'
import { toast } from '../chrome/toast'
import { getTranslator } from '../i18n/i18n'
import { isBrowserOnline } from './network'

/** The cloud gave no answer: there is no network, it took too long, or its servers are down. */
export class NoAnswerError extends Error {
  override readonly name = 'NoAnswerError'

  constructor(
    readonly reason: 'offline' | 'timeout' | 'server down',
    readonly httpStatus?: number,
  ) {
    super(reason)
  }
}

export const isTimeout = (error: unknown): boolean =>
  error instanceof NoAnswerError && error.reason === 'timeout'

/** The cloud's entry point answers with these statuses when no server is behind it. */
export const isServerDown = (httpStatus: number): boolean => [500, 502, 503, 504].includes(httpStatus)

const NETWORK_FAILURE =
  /network|fetch|econn|enotfound|timeout|net::err|terminated|download (incomplete|stalled)/i

/** The connection failed, not the request: worth another attempt. */
export function isNetworkFailure(error: unknown): boolean {
  if (error instanceof NoAnswerError || !isBrowserOnline()) return true
  // An `HttpApiError` says so itself; its message is in the user's language, so no words are looked for in it.
  const { name, isNetworkFailure: isKnown } = (error ?? {}) as { name?: string; isNetworkFailure?: boolean }
  return name === 'HttpApiError' ? isKnown === true : NETWORK_FAILURE.test(errorText(error))
}

export const networkErrorText = (): string => getTranslator()('errors.networkError')

/** One toast, however many requests fail. */
export const toastNetworkError = (): void =>
  void toast.error(networkErrorText(), { id: 'http-network-error' })

/** The request was aborted: nobody waits for its answer any more. */
export const isAbortError = (error: unknown): boolean => error instanceof Error && error.name === 'AbortError'

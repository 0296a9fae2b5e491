import { toast } from '../chrome/toast'
import { getTranslator, i18n } from '../i18n/i18n'
import { isRecord, number } from '../read-record'
import { handleSessionExpiredBizCode, isLoginExpired } from './auth-store'
import {
  isAbortError,
  isNetworkFailure,
  isServerDown,
  networkErrorText,
  toastNetworkError,
} from './request-failures'
import { readSessionToken } from './session-token'

export const SESSION_EXPIRED_CODE = 2001

interface HttpErrorContext {
  /** The server's own words, or the HTTP status. */
  detail?: string
  cause?: unknown
  bizCode?: number
  isNetworkFailure?: boolean
  httpStatus?: number
}

/** A failure of the meeting service; its message is meant for the user. */
export class HttpApiError extends Error {
  override readonly name = 'HttpApiError'
  readonly detail?: string
  readonly bizCode?: number
  readonly isNetworkFailure?: boolean
  readonly httpStatus?: number
  /** The user has been told, or needn't be: callers show nothing more. */
  handled?: boolean

  constructor(text: string, context: HttpErrorContext = {}) {
    const { cause, detail, ...rest } = context
    super(detail ? `${text}（${detail}）` : text, { cause })
    Object.assign(this, rest, detail && { detail })
  }
}

export const isHttpApiError = (error: unknown): error is HttpApiError => error instanceof HttpApiError

export const isErrorHandled = (error: unknown): boolean =>
  (error as { handled?: unknown } | null | undefined)?.handled === true

export function markErrorHandled(error: unknown): void {
  if (error instanceof Error) Object.assign(error, { handled: true })
}

/** Errors that callers don't show: the request was aborted, or the user has been told. */
export const isCanceledOrHandledError = (error: unknown): boolean =>
  isAbortError(error) || isErrorHandled(error)

export const isNetworkFailureError = (error: unknown): boolean =>
  error instanceof HttpApiError && error.isNetworkFailure === true

export const unknownErrorText = (): string => getTranslator()('devices.ipc.httpBizErrorUnknown')

/** The dictionary's text of a business code, else what the server says. */
export function resolveBizErrorMessage(failure: {
  bizCode?: number
  serverMessage?: unknown
  fallbackNetwork?: boolean
}): string {
  const key = `devices.ipc.httpBizError.${failure.bizCode}`
  if (i18n.exists(key)) return i18n.t(key)
  if (typeof failure.serverMessage === 'string' && failure.serverMessage.trim())
    return failure.serverMessage.trim()
  return failure.fallbackNetwork ? getTranslator()('devices.ipc.httpBizErrorNetwork') : unknownErrorText()
}

/** The record in which the meeting service wraps each answer. */
export interface HttpApiReply<T = unknown> {
  /** 0 means success. */
  code: number
  data: T
  message?: string
  error?: string
}

/** Some of the service's hosts send the code as text. */
export const asReply = (value: unknown): Partial<HttpApiReply> | undefined =>
  isRecord(value)
    ? ({ ...value, code: number(value.code) ?? value.code } as Partial<HttpApiReply>)
    : undefined

/** The failure that a reply describes. */
export function replyError(reply: Partial<HttpApiReply>, context: HttpErrorContext = {}): HttpApiError {
  const code = Number(reply.code || NaN)
  const bizCode = Number.isFinite(code) ? code : undefined
  const detail = (typeof reply.error === 'string' && reply.error.trim()) || context.detail
  return new HttpApiError(resolveBizErrorMessage({ bizCode, serverMessage: reply.message }), {
    ...context,
    ...(detail && { detail }),
    ...(bizCode !== undefined && { bizCode }),
  })
}

/** The error for an answer with a failing HTTP status. */
export function statusError(httpStatus: number, body: unknown): HttpApiError {
  const reply = asReply(body)
  if (!reply && isServerDown(httpStatus))
    return new HttpApiError(networkErrorText(), {
      detail: `HTTP ${httpStatus}`,
      isNetworkFailure: true,
      httpStatus,
    })
  return replyError(reply ?? {}, { detail: `HTTP ${httpStatus}`, httpStatus })
}

/** Turns a network failure into an `HttpApiError`; every other error stays as it is. */
export function toHttpApiError(error: unknown): unknown {
  if (error instanceof HttpApiError || isAbortError(error) || !isNetworkFailure(error)) return error
  return new HttpApiError(networkErrorText(), { cause: error, isNetworkFailure: true })
}

interface Silence {
  /** False: the caller shows the failure itself. */
  httpShowError?: boolean
}

/**
 * Ends an expired session, or shows the toast for a failed network, and returns the error to throw.
 * Nothing is shown once the user who made the request has signed out.
 */
export function reportRequestError(cause: unknown, sentToken: string, { httpShowError }: Silence): unknown {
  const error = toHttpApiError(cause)
  if (!(error instanceof HttpApiError) || error.handled) return error
  if (sentToken !== readSessionToken()) error.handled = true
  else if (error.bizCode === SESSION_EXPIRED_CODE) {
    // During a recording the user is only warned. Who has closed the warning sees it again after asking in vain.
    if (httpShowError !== false || !isLoginExpired())
      handleSessionExpiredBizCode(resolveBizErrorMessage({ bizCode: SESSION_EXPIRED_CODE }), sentToken)
    error.handled = true
  } else if (error.isNetworkFailure && httpShowError !== false) {
    toastNetworkError()
    error.handled = true
  }
  return error
}

/** Shows a toast for a failed load, unless the user knows already or needn't. */
export function toastHttpApiError(error: unknown, { httpShowError }: Silence = {}): void {
  if (httpShowError === false || isCanceledOrHandledError(error) || isNetworkFailureError(error)) return
  if (isHttpApiError(error) && error.bizCode === SESSION_EXPIRED_CODE) return
  toast.error((error instanceof Error && error.message.trim()) || unknownErrorText())
  markErrorHandled(error)
}

import type { LanguageCode } from '#contract/app-settings'
import { errorText } from '#contract/error-text'
import { resolveSupportedLanguage } from '#contract/language'
import { toast } from '../chrome/toast'
import { getTranslator } from '../i18n/i18n'
import { isRecord, number } from '../read-record'
import { CLOUD_APP_NAME, CLOUD_GATEWAY_PATH } from './cloud-address'
import { getUiLanguage, localizeCloudError } from './cloud-errors'
import { useDeviceStore } from './device-store'
import { relayRequest, type Query, type RelayReply } from './cloud-relay'
import {
  isAbortError,
  isNetworkFailure,
  isServerDown,
  isTimeout,
  networkErrorText,
  NoAnswerError,
  toastNetworkError,
} from './request-failures'
import { readSessionToken } from './session-token'

const DEFAULT_TIMEOUT_MS = 15_000
const LOADING_TOAST_ID = 'globalLoading'
const LOADING_TOAST_MS = 999_999

export interface CloudRequestOptions {
  /** An absolute address, or a path on the cloud. */
  url: string
  method?: string
  /** The query of a GET. */
  params?: Query
  /** The JSON body of a POST or PUT. */
  data?: unknown
  headers?: Record<string, string>
  /** Milliseconds. */
  timeout?: number
  /** An abort drops the answer; the cloud may have carried the request out all the same. */
  signal?: AbortSignal
  /** False: the caller tells the user what went wrong. */
  showError?: boolean
  showLoading?: boolean
  loadingText?: string
  /** The caller checks the business codes itself. */
  skipBusinessErrorCheck?: boolean
}

/** An operation of one of the cloud's services, named in the cloud's own address scheme. */
export interface CloudGatewayRequest {
  url: string
  params?: Record<string, unknown>
}

export interface CloudGatewayResponse<P = unknown> {
  /** 0 means success, anything else is a business code. Some of the cloud's servers send it as text. */
  status: number | string
  message?: string
  data?: { resources?: { payload?: P }[] }
}

interface ErrorMarks {
  /** The user has been told, or needn't be: callers show nothing more. */
  handled?: boolean
  /** The message before it was put into the user's language. */
  rawMessage?: string
  httpStatus?: number
  businessStatus?: number
  url?: string
}

/** The cloud has refused a request; the message is meant for the user. */
class CloudRequestError extends Error {
  override readonly name = 'CloudRequestError'
  readonly httpStatus?: number

  constructor(
    message: string,
    marks: ErrorMarks,
    readonly isTokenRefused = false,
  ) {
    super(message)
    Object.assign(this, marks)
  }
}

/** The cloud no longer accepts the token that the request was sent with. */
export const isTokenRefusal = (error: unknown): boolean =>
  error instanceof CloudRequestError && error.isTokenRefused

/**
 * The cloud has answered that it won't do what was asked, though it accepts the token. An entry point that gives up
 * waiting for its server may say so as JSON, too: the server goes on with the work.
 */
export const isRefusal = (error: unknown): boolean =>
  error instanceof CloudRequestError && !error.isTokenRefused && !isServerDown(error.httpStatus ?? 0)

type TokenRefused = (sentToken: string, operation: unknown) => void

/**
 * Called when the cloud no longer accepts the token that a request was sent with. `operation` names what was asked of
 * a cloud service. The auth store sets it: it is built on this file and can't be imported here.
 */
let onTokenRefused: TokenRefused = () => undefined
export function whenTokenRefused(act: TokenRefused): void {
  onTokenRefused = act
}

/** One request to the cloud. Answers the parsed JSON, or the text when the reply isn't JSON. */
export async function cloudRequest<T = unknown>(options: CloudRequestOptions): Promise<T> {
  const headers = buildCloudHeaders(options.headers)
  const sentToken = headers['access-token'] ?? ''
  if (options.showLoading)
    toast.loading(options.loadingText ?? getTranslator()('status.loading'), {
      id: LOADING_TOAST_ID,
      duration: LOADING_TOAST_MS,
    })
  try {
    return readReply(await send(options, headers), options) as T
  } catch (error) {
    throw reportFailure(error, options, sentToken)
  } finally {
    if (options.showLoading) toast.dismiss(LOADING_TOAST_ID)
  }
}

export type CloudPostOptions = Omit<CloudRequestOptions, 'url' | 'data' | 'method'>

export function cloudPost<T = unknown>(
  url: string,
  data: unknown,
  options: CloudPostOptions = {},
): Promise<T> {
  return cloudRequest<T>({ ...options, url, data, method: 'POST' })
}

/** Calls an operation of a cloud service; the reply still holds the codes of the envelope and of the operation. */
export function callCloudService<P = unknown>(
  operation: string,
  params?: Record<string, unknown>,
  options?: CloudPostOptions,
): Promise<CloudGatewayResponse<P>> {
  const request: CloudGatewayRequest = { url: operation, ...(params && { params }) }
  return cloudPost(CLOUD_GATEWAY_PATH, request, options)
}

/** The result of an operation. */
export function unwrapCloudGatewayPayload<P>(reply: CloudGatewayResponse<P>): P {
  const payload = number(reply.status) === 0 ? reply.data?.resources?.[0]?.payload : undefined
  if (payload == null) throw new Error('响应格式错误')
  return payload
}

const CLOUD_LANGUAGE_CODES: Record<LanguageCode, string> = {
  zh: 'zh-cn',
  en: 'en-us',
  ja: 'ja',
  de: 'de',
  fr: 'fr',
  es: 'es',
  ru: 'ru',
}

const getCloudLanguageCode = (): string => CLOUD_LANGUAGE_CODES[resolveSupportedLanguage(getUiLanguage())]

function buildCloudHeaders(own: Record<string, string> = {}): Record<string, string> {
  const productId = useDeviceStore.getState().devices[0]?.productId.trim()
  const token = readSessionToken()
  return {
    'Content-Type': 'application/json',
    'qorv-appname': CLOUD_APP_NAME,
    language: getCloudLanguageCode(),
    ...(productId && { 'qorv-product-id': productId }),
    ...(token && { 'access-token': token }),
    ...own,
  }
}

function send(options: CloudRequestOptions, headers: Record<string, string>): Promise<RelayReply> {
  const { url, params, data, signal, timeout = DEFAULT_TIMEOUT_MS } = options
  const method = (options.method ?? 'GET').toUpperCase()
  const hasBody = (method === 'POST' || method === 'PUT') && data !== undefined
  // Bodies and queries carry passwords, codes and tokens: they stay out of the log.
  console.info('发起请求:', method, url, headers.language)
  return relayRequest({
    method,
    url,
    ...(method === 'GET' && { params }),
    headers,
    body: hasBody ? JSON.stringify(data) : null,
    timeoutMs: timeout,
    signal,
  })
}

const nonBlank = (value: unknown) => (typeof value === 'string' && value.trim()) || undefined

/** Some of the cloud's servers put this before their JSON, so that it can't be run as a script. */
const SCRIPT_GUARD = ")]}'"

function parseBody({ body, headers }: RelayReply): unknown {
  let text = body.replace(/^[\uFEFF\s]+/, '')
  if (!text) return undefined
  if (text.startsWith(SCRIPT_GUARD)) {
    const lineEnd = text.indexOf('\n')
    text = text.slice(lineEnd < 0 ? SCRIPT_GUARD.length : lineEnd + 1)
  }
  try {
    return JSON.parse(text)
  } catch (error) {
    if (/application\/json|\+json/.test(headers['content-type'] ?? '')) throw error
    return body
  }
}

/** Returns the reply's value, or throws the error that HTTP, the envelope or the operation reports. */
function readReply(reply: RelayReply, { url, skipBusinessErrorCheck }: CloudRequestOptions): unknown {
  const value = parseBody(reply)
  const envelope = isRecord(value) ? value : undefined
  console.info('请求响应:', url, reply.status)

  if (reply.status < 200 || reply.status > 299) {
    const message = nonBlank(envelope?.message) ?? `HTTP 错误：${reply.status}`
    if (reply.status === 401) throw refusedToken(message, 'HTTP')
    if (isServerDown(reply.status) && !envelope) throw new NoAnswerError('server down', reply.status)
    throw new CloudRequestError(localizeCloudError(message, reply.status), {
      rawMessage: message,
      httpStatus: reply.status,
    })
  }
  if (skipBusinessErrorCheck) return value

  const data = envelope?.data
  const resources: unknown = isRecord(data) ? data.resources : undefined
  const first: unknown = Array.isArray(resources) ? resources[0] : undefined
  const payload = isRecord(first) && isRecord(first.payload) ? first.payload : undefined
  checkBusinessStatus('Business', envelope?.status, envelope?.message, 'errors.businessError')
  checkBusinessStatus('Payload', payload?.status, payload?.msg, 'errors.apiError')
  return value
}

function checkBusinessStatus(level: string, status: unknown, text: unknown, fallbackKey: string): void {
  const code = number(status)
  if (status == null || code === 0) return
  const message = nonBlank(text) ?? getTranslator()(fallbackKey)
  if (code === 401) throw refusedToken(message, level)
  throw new CloudRequestError(localizeCloudError(message, code), {
    rawMessage: message,
    ...(code !== undefined && { businessStatus: code }),
  })
}

function refusedToken(message: string, level: string): CloudRequestError {
  console.info(`[Auth] ${level} status 401 detected, handling auth error...`)
  return new CloudRequestError(message, { rawMessage: message }, true)
}

/** Tells the user, unless the caller does, and returns the error to throw. */
function reportFailure(error: unknown, options: CloudRequestOptions, sentToken: string): unknown {
  if (isAbortError(error)) return error
  const failure: Error & ErrorMarks = error instanceof Error ? error : new Error(errorText(error))
  failure.rawMessage ??= failure.message
  failure.url ??= options.url

  const isTokenRefused = isTokenRefusal(error)
  // The user who made the request has signed out: the next one needn't hear of it.
  const hasLeft = sentToken !== readSessionToken()
  failure.handled = isTokenRefused || hasLeft || options.showError !== false
  if (isTokenRefused) onTokenRefused(sentToken, isRecord(options.data) ? options.data.url : undefined)
  else if (failure.handled && !hasLeft) toastReason(describeFailure(failure))
  return failure
}

/** Shows why a request failed. */
export function toastReason(text: string): void {
  if (text === networkErrorText()) toastNetworkError()
  else toast.error(text)
}

/** The text that tells the user why a request failed. */
export function describeFailure(failure: unknown): string {
  if (failure instanceof CloudRequestError) return failure.message
  if (isTimeout(failure)) return getTranslator()('errors.timeout')
  return isNetworkFailure(failure) ? networkErrorText() : getTranslator()('errors.requestError')
}

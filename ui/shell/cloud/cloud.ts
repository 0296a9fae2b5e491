import { errorText } from '#contract/error-text'
import { toast } from 'sonner'
import { isBrowserOnline } from './network'
import { getTranslator } from '../i18n/i18n'
import {
  CLOUD_APP_NAME,
  CLOUD_GATEWAY_PATH,
  isAbsoluteHttp,
  mapCloudUrl,
  resolveCloudBaseUrl,
} from './cloud-address'
import { getUiLanguage, localizeCloudError } from './cloud-errors'
import { useDeviceStore } from './device-store'
import { relayRequest, type RelayRequest } from './cloud-relay'
import { NETWORK_ERROR_TOAST_ID } from './network-error-toast'
import { readSessionToken } from './session-token'

const DEFAULT_TIMEOUT_MS = 15_000
const LOADING_TOAST_ID = 'globalLoading'
const LOADING_TOAST_MS = 999_999

export interface CloudRequestOptions {
  /** An absolute address, or a path on the cloud. */
  url: string
  method?: string
  /** The query of a GET; absent values are left out. */
  params?: Record<string, unknown>
  /** The JSON body of a POST or PUT. */
  data?: unknown
  headers?: Record<string, string>
  /** Milliseconds. */
  timeout?: number
  /** False: the caller tells the user what went wrong. */
  showError?: boolean
  showLoading?: boolean
  loadingText?: string
  /** The caller judges the business codes itself. */
  skipBusinessErrorCheck?: boolean
}

/** An operation of one of the cloud's services, named in the cloud's own address scheme. */
export interface CloudGatewayRequest {
  url: string
  params?: Record<string, unknown>
}

export interface CloudGatewayResponse<P = unknown> {
  /** 0 means success, anything else is a business code. */
  status: number
  message?: string
  data?: { resources?: { payload?: P }[] }
}

interface ErrorMarks {
  /** The user has been told, or must not be. */
  handled?: boolean
  /** The message before it was put into the user's language. */
  rawMessage?: string
  httpStatus?: number
  businessStatus?: number
  url?: string
}

/** A failed request; its message is meant for the user. */
export class CloudRequestError extends Error implements ErrorMarks {
  override readonly name = 'CloudRequestError'
  handled?: boolean
  rawMessage?: string
  httpStatus?: number
  businessStatus?: number
  url?: string

  constructor(
    message: string,
    readonly kind: 'refused-token' | 'network' | 'timeout' | 'answer',
    marks: ErrorMarks = {},
  ) {
    super(message)
    Object.assign(this, marks)
  }
}

/**
 * What happens when the cloud no longer accepts the token a request was sent with.
 * The sign-in session says so here, since it is itself built on these requests.
 */
let onTokenRefused: (sentToken: string) => void = () => undefined
export function whenTokenRefused(act: (sentToken: string) => void): void {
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
    if (!isBrowserOnline()) throw networkError('navigator offline (preflight)')
    return readReply(await send(options, headers), options) as T
  } catch (error) {
    throw reportFailure(error, options, sentToken)
  } finally {
    if (options.showLoading) toast.dismiss(LOADING_TOAST_ID)
  }
}

export function cloudPost<T = unknown>(
  url: string,
  data: unknown,
  options: Omit<CloudRequestOptions, 'url' | 'data' | 'method'> = {},
): Promise<T> {
  return cloudRequest<T>({ ...options, url, data, method: 'POST' })
}

/** Calls an operation of a cloud service; the reply still holds the codes of its two levels. */
export function callCloudService<P = unknown>(
  operation: string,
  params?: Record<string, unknown>,
  options?: Parameters<typeof cloudPost>[2],
): Promise<CloudGatewayResponse<P>> {
  const request: CloudGatewayRequest = { url: operation, ...(params && { params }) }
  return cloudPost(CLOUD_GATEWAY_PATH, request, options)
}

/** The result of an operation. */
export function unwrapCloudGatewayPayload<P>(reply: CloudGatewayResponse<P>): P {
  const payload = reply.status === 0 ? reply.data?.resources?.[0]?.payload : undefined
  if (payload == null) throw new Error('响应格式错误')
  return payload
}

const CLOUD_LANGUAGE_CODES: Record<string, string> = {
  zh: 'zh-cn',
  en: 'en-us',
  ja: 'ja',
  de: 'de',
  fr: 'fr',
  es: 'es',
  ru: 'ru',
}

export function getCloudLanguageCode(): string {
  const [language = ''] = getUiLanguage().toLowerCase().split(/[-_]/)
  return CLOUD_LANGUAGE_CODES[language] ?? 'en-us'
}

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

interface Reply {
  status: number
  contentType: string
  body: string
}

async function send(options: CloudRequestOptions, headers: Record<string, string>): Promise<Reply> {
  const method = (options.method ?? 'GET').toUpperCase()
  const address = fullAddress(options.url) + (method === 'GET' ? queryOf(options.params) : '')
  const hasBody = (method === 'POST' || method === 'PUT') && options.data !== undefined
  const body = hasBody ? JSON.stringify(options.data) : null
  const expiry = AbortSignal.timeout(options.timeout ?? DEFAULT_TIMEOUT_MS)
  // Bodies and queries carry passwords, codes and tokens: they stay out of the log.
  console.info('发起请求:', method, fullAddress(options.url), headers.language)

  const target = mapCloudUrl(address)
  const sending = isAbsoluteHttp(target)
    ? relay({ url: target, method, headers, body })
    : fetchDirectly(target.startsWith('/api/') ? target : address, { method, headers, body, signal: expiry })
  return Promise.race([sending, rejectWhenExpired(expiry)])
}

const rejectWhenExpired = (expiry: AbortSignal) =>
  new Promise<never>((_, reject) =>
    expiry.addEventListener('abort', () => reject(new CloudRequestError('timeout', 'timeout')), {
      once: true,
    }),
  )

const fullAddress = (url: string) =>
  /^(http|\/appserver|\/halvik-fennaro-apis|\/api\/)/.test(url) ? url : resolveCloudBaseUrl() + url

function queryOf(params: Record<string, unknown> = {}): string {
  const present = Object.entries(params).filter(([, value]) => value != null)
  return present.length
    ? `?${new URLSearchParams(present.map(([name, value]) => [name, String(value)]))}`
    : ''
}

async function relay(request: RelayRequest): Promise<Reply> {
  const { status, headers, body } = await relayRequest(request)
  return { status, contentType: headers['content-type'] ?? '', body }
}

async function fetchDirectly(address: string, init: RequestInit): Promise<Reply> {
  const response = await fetch(address, init)
  return {
    status: response.status,
    contentType: response.headers.get('content-type') ?? '',
    body: await response.text(),
  }
}

type JsonRecord = Record<string, unknown>
const isRecord = (value: unknown): value is JsonRecord =>
  typeof value === 'object' && value !== null && !Array.isArray(value)
const nonBlank = (value: unknown) => (typeof value === 'string' && value.trim()) || undefined

/** Some of the cloud's servers put this before their JSON, so that it can't be run as a script. */
const SCRIPT_GUARD = ")]}'"

function parseBody({ body, contentType }: Reply): unknown {
  let text = body.replace(/^[\uFEFF\s]+/, '')
  if (!text) return undefined
  if (text.startsWith(SCRIPT_GUARD)) {
    const lineEnd = text.indexOf('\n')
    text = text.slice(lineEnd < 0 ? SCRIPT_GUARD.length : lineEnd + 1)
  }
  try {
    return JSON.parse(text)
  } catch (error) {
    if (/application\/json|\+json/.test(contentType)) throw error
    return body
  }
}

/** The reply's value; raises what any of its three levels reports: HTTP, the envelope, the operation. */
function readReply(reply: Reply, { url, skipBusinessErrorCheck }: CloudRequestOptions): unknown {
  const value = parseBody(reply)
  const envelope = isRecord(value) ? value : undefined
  console.info('请求响应:', url, reply.status)

  if (reply.status < 200 || reply.status > 299) {
    const message = nonBlank(envelope?.message) ?? `HTTP 错误：${reply.status}`
    if (reply.status === 401) throw refusedToken(message, 'HTTP')
    const serverDown = [500, 502, 503, 504].includes(reply.status) && !envelope
    if (serverDown) throw networkError(`HTTP ${reply.status} with empty body`, reply.status)
    if (!isBrowserOnline()) throw networkError('navigator offline', reply.status)
    throw new CloudRequestError(localizeCloudError(message, reply.status), 'answer', {
      rawMessage: message,
      httpStatus: reply.status,
    })
  }
  if (skipBusinessErrorCheck) return value

  const data = envelope?.data
  const resources: unknown = isRecord(data) ? data.resources : undefined
  const first: unknown = Array.isArray(resources) ? resources[0] : undefined
  const payload = isRecord(first) && isRecord(first.payload) ? first.payload : undefined
  if (typeof envelope?.status === 'number')
    checkBusinessStatus('Business', envelope.status, envelope.message, 'errors.businessError')
  checkBusinessStatus('Payload', payload?.status, payload?.msg, 'errors.apiError')
  return value
}

function checkBusinessStatus(level: string, status: unknown, text: unknown, fallbackKey: string): void {
  if (status == null || status === 0) return
  const message = nonBlank(text) ?? getTranslator()(fallbackKey)
  if (status === 401) throw refusedToken(message, level)
  const code = typeof status === 'number' ? status : undefined
  throw new CloudRequestError(localizeCloudError(message, code), 'answer', {
    rawMessage: message,
    ...(code !== undefined && { businessStatus: code }),
  })
}

const networkError = (rawMessage: string, httpStatus?: number) =>
  new CloudRequestError(getTranslator()('errors.networkError'), 'network', {
    rawMessage,
    ...(httpStatus !== undefined && { httpStatus }),
  })

function refusedToken(message: string, level: string): CloudRequestError {
  console.info(`[Auth] ${level} status 401 detected, handling auth error...`)
  return new CloudRequestError(message, 'refused-token', { rawMessage: message })
}

const NETWORK_FAILURE = /network|fetch|ENOTFOUND|ECONNREFUSED|ECONNRESET/i

/** Tells the user once, unless the caller does, and answers the error to raise. */
function reportFailure(error: unknown, options: CloudRequestOptions, sentToken: string): unknown {
  if (isAbortError(error)) return error
  const failure: Error & ErrorMarks = error instanceof Error ? error : new Error(errorText(error))
  failure.rawMessage ??= failure.message
  failure.url ??= options.url

  const kind = failure instanceof CloudRequestError ? failure.kind : undefined
  if (kind === 'refused-token') {
    failure.handled = true
    onTokenRefused(sentToken)
  } else if (options.showError !== false) {
    const translate = getTranslator()
    if (kind === 'timeout') toast.error(translate('errors.timeout'))
    else if (isNetworkFailure(failure))
      toast.error(translate('errors.networkError'), { id: NETWORK_ERROR_TOAST_ID })
    else toast.error(kind === 'answer' ? failure.message : translate('errors.requestError'))
    failure.handled = true
  }
  return failure
}

/** The connection failed, not the request: worth another attempt. */
export const isNetworkFailure = (error: unknown): boolean =>
  error instanceof CloudRequestError
    ? error.kind === 'network' || error.kind === 'timeout'
    : !isBrowserOnline() || error instanceof TypeError || NETWORK_FAILURE.test(errorText(error))

export function isAbortError(error: unknown): boolean {
  if (!(error instanceof Error || error instanceof DOMException)) return false
  const message = error.message.trim().toLowerCase()
  return (
    ['AbortError', 'CanceledError'].includes(error.name) ||
    ['canceled', 'cancelled', 'aborted'].includes(message) ||
    ['user aborted', 'operation was aborted', 'signal is aborted'].some(text => message.includes(text))
  )
}

export const isTimeoutOrAbortError = (error: unknown): boolean =>
  (error instanceof Error && error.message === 'timeout') || isAbortError(error)

import { askUntilAnswered } from './ask-again'
import { base64ToBytes } from './base64'
import { CLOUD_APP_NAME } from './cloud-address'
import { relayRequest, type Query, type RelayReply, type RelayRequest } from './cloud-relay'
import {
  asReply,
  HttpApiError,
  replyError,
  reportRequestError,
  resolveBizErrorMessage,
  statusError,
  type HttpApiReply,
} from './http-api-error'
import { isNetworkFailure, isTimeout, NoAnswerError } from './request-failures'
import { untilNetworkReturns } from './network'
import { readSessionToken } from './session-token'

/**
 * For what the cloud only has to look up or write down. A connection can die without closing, and until this time has
 * passed the user looks at a spinner, or at a dialog with locked buttons.
 */
const JSON_TIMEOUT_MS = 60_000
/** For what may be large: on a slow connection it takes its time. */
export const FILE_TIMEOUT_MS = 300_000

export interface CloudJsonOptions {
  params?: Query
  /** The body of the request; a GET adds it to the query instead. */
  data?: unknown
  headers?: Record<string, string>
  signal?: AbortSignal
  /** False: the caller tells the user what went wrong. */
  httpShowError?: boolean
  /** Milliseconds. Some answers of the AI workspace take minutes. */
  timeout?: number
}

export interface BinaryReply {
  status: number
  headers: Record<string, string>
  bytes: Uint8Array<ArrayBuffer>
}

/** Every request goes through the service process, never from the page to the cloud. */
export const usesHostProxy = (): boolean => true

type JsonRequest = <T = unknown>(path: string, options?: CloudJsonOptions) => Promise<HttpApiReply<T>>
type JsonRequestWithBody = <T = unknown>(
  path: string,
  data?: unknown,
  options?: CloudJsonOptions,
) => Promise<HttpApiReply<T>>

export const cloudJsonGet: JsonRequest = (path, options) => requestJson('GET', path, options)
export const cloudJsonDelete: JsonRequest = (path, options) => requestJson('DELETE', path, options)
export const cloudJsonPost: JsonRequestWithBody = (path, data, options) =>
  requestJson('POST', path, { ...options, data })
export const cloudJsonPut: JsonRequestWithBody = (path, data, options) =>
  requestJson('PUT', path, { ...options, data })

function requestJson<T>(method: string, path: string, options?: CloudJsonOptions): Promise<HttpApiReply<T>> {
  return request(method, path, options, false, ({ status, body }) => {
    const value = parseJson(body)
    if (status !== 200) throw statusError(status, value)
    const reply = asReply(value)
    if (typeof reply?.code !== 'number')
      throw new HttpApiError(resolveBizErrorMessage({ fallbackNetwork: true }))
    if (reply.code !== 0) throw replyError(reply)
    return reply as HttpApiReply<T>
  })
}

/** Resolves for status 416 (range not satisfiable), too: callers that ask for a range handle it themselves. */
export function requestBinary(path: string, options?: CloudJsonOptions): Promise<BinaryReply> {
  return request('GET', path, options, true, ({ status, headers, body }) => {
    const bytes = base64ToBytes(body)
    const refused = refusalIn(bytes)
    if (![200, 206, 416].includes(status)) throw statusError(status, refused ?? asJson(bytes))
    if (refused && status !== 416) throw replyError(refused)
    return { status, headers, bytes }
  })
}

export async function fetchCloudBlob(path: string, options?: CloudJsonOptions): Promise<Blob> {
  const { bytes, headers, status } = await requestBinary(path, options)
  const blob = new Blob([bytes], { type: headers['content-type'] ?? '' })
  if (path.includes('/download') || !blob.size) {
    const details = { path, status, usesHostProxy: usesHostProxy(), type: blob.type, size: blob.size }
    if (blob.size) console.info('[meeting-download] apiGetBlob', details)
    else console.warn('[meeting-download] apiGetBlob', details)
  }
  return blob
}

/** Error records are shorter than this, so a longer file isn't parsed to look for one. */
const MAX_REFUSAL_BYTES = 65_536

const asJson = (bytes: Uint8Array): unknown =>
  bytes.length <= MAX_REFUSAL_BYTES ? parseJson(new TextDecoder().decode(bytes)) : undefined

/** In place of a file the service may send its usual JSON record with an error code, under status 200. */
function refusalIn(bytes: Uint8Array): Partial<HttpApiReply> | undefined {
  if (bytes[0] !== '{'.charCodeAt(0)) return undefined
  const reply = asReply(asJson(bytes))
  return typeof reply?.code === 'number' && reply.code !== 0 ? reply : undefined
}

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return text || undefined
  }
}

export const cloudJsonHeaders = (): { app_name: string; access_token: string } => ({
  app_name: CLOUD_APP_NAME,
  access_token: readSessionToken(),
})

async function request<T>(
  method: string,
  path: string,
  options: CloudJsonOptions = {},
  binaryResponse: boolean,
  read: (reply: RelayReply) => T,
): Promise<T> {
  const { params, data, signal, timeout = binaryResponse ? FILE_TIMEOUT_MS : JSON_TIMEOUT_MS } = options
  const own = cloudJsonHeaders()
  try {
    const isGet = method === 'GET'
    const headers = new Headers({ ...options.headers, ...own })
    const content = isGet || data === undefined ? {} : encodeBody(data, headers)
    const call = {
      method,
      url: path,
      params: isGet ? { ...params, ...(data as Query | undefined) } : params,
      headers: Object.fromEntries(headers),
      binaryResponse,
      timeoutMs: timeout,
      signal,
      ...content,
    }
    // A POST is never repeated: it must not take effect twice.
    if (method === 'POST') return read(await relayRequest(call))
    return await askUntilAnswered(async () => read(await relayUntilNetworkReturns(call)), signal, {
      tries: 2,
      isLost: error => isNetworkFailure(error) && !isTimeout(error),
    })
  } catch (error) {
    throw reportRequestError(error, own.access_token, options)
  }
}

/** Ends the request when the network returns: over its old connection no answer may come any more. */
async function relayUntilNetworkReturns(call: RelayRequest): Promise<RelayReply> {
  const isOld = untilNetworkReturns()
  const signal = call.signal ? AbortSignal.any([call.signal, isOld]) : isOld
  try {
    return await relayRequest({ ...call, signal })
  } catch (error) {
    throw isOld.aborted && !call.signal?.aborted ? new NoAnswerError('offline') : error
  }
}

function encodeBody(data: unknown, headers: Headers): Pick<RelayRequest, 'body' | 'upload'> {
  if (typeof data === 'string') return { body: data }
  if (data instanceof FormData) return { upload: [...data.entries()] }
  if (data instanceof Blob) return { upload: data }
  if (data instanceof ArrayBuffer || ArrayBuffer.isView(data)) return { upload: new Blob([data as BlobPart]) }
  if (!headers.has('content-type')) headers.set('content-type', 'application/json')
  return { body: JSON.stringify(data) }
}

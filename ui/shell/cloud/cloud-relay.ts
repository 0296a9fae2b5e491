import { hostApiFetch } from '../host/host-api'
import { mapCloudUrl } from './cloud-address'
import { isBrowserOnline } from './network'
import { NoAnswerError } from './request-failures'

/** Absent values are left out. */
export type Query = Record<string, string | number | boolean | null | undefined>

export interface RelayRequest {
  method: string
  /** A path on the cloud, or an absolute address. */
  url: string
  params?: Query
  headers: Record<string, string>
  body?: string | null
  bodyEncoding?: string
  binaryResponse?: boolean
  timeoutMs: number
  signal?: AbortSignal
}

export interface RelayReply {
  status: number
  headers: Record<string, string>
  /** Base64 when a binary reply was asked for. */
  body: string
}

/** What the service process answers; without `success` it never reached the cloud. */
interface RelayAnswer extends Partial<RelayReply> {
  success?: boolean
  error?: string
}

/** Has the service process send a request to the cloud: a page may not send it itself. */
export async function relayRequest({ url, params, signal, ...request }: RelayRequest): Promise<RelayReply> {
  if (!isBrowserOnline()) throw new NoAnswerError('offline')
  signal?.throwIfAborted()
  const answering = hostApiFetch<RelayAnswer | undefined>('/api/http-proxy', {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ ...request, url: addressOf(url, params) }),
  })
  const answer = await whileWanted(answering, request.timeoutMs, signal)
  if (!answer?.success) {
    const failure = answer ? answer.error?.trim() || 'HTTP 代理失败' : 'HTTP 代理无响应'
    console.warn('host-proxy 上游失败', url, failure)
    throw /timeout/i.test(failure) ? new NoAnswerError('timeout') : new Error(failure)
  }
  const { status = 502, headers = {}, body = '' } = answer
  return { status, headers, body }
}

function addressOf(url: string, params: Query = {}): string {
  const address = new URL(mapCloudUrl(url))
  for (const [name, value] of Object.entries(params))
    if (value != null) address.searchParams.set(name, String(value))
  return address.href
}

/** The service process ends the request at its time limit, and can't be told of an abort: a late answer is dropped. */
function whileWanted<T>(answering: Promise<T>, timeoutMs: number, signal?: AbortSignal): Promise<T> {
  return new Promise((resolve, reject) => {
    const leave = () => reject(signal?.reason)
    const timer = setTimeout(() => reject(new NoAnswerError('timeout')), timeoutMs)
    signal?.addEventListener('abort', leave)
    answering.then(resolve, reject).finally(() => {
      clearTimeout(timer)
      signal?.removeEventListener('abort', leave)
    })
  })
}

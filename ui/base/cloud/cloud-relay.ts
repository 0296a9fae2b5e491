import type { CloudRequest } from '#contract/host-api-routes'
import { askRoute } from '../host/host-api'
import { pause } from '../pause'
import { mapCloudUrl } from './cloud-address'
import { isBrowserOnline } from './network'
import { NoAnswerError } from './request-failures'
import { relayUpload } from './upload'
import type { UploadContent } from './upload-content'

/** Values that are null or undefined are left out. */
export type Query = Record<string, string | number | boolean | null | undefined>

export interface RelayRequest extends CloudRequest {
  /** A path on the cloud, or an absolute address. */
  url: string
  params?: Query
  /** A body of bytes, in place of `body`. */
  upload?: UploadContent
  signal?: AbortSignal
}

export interface RelayReply {
  status: number
  headers: Record<string, string>
  /** Base64 when a binary reply was asked for. */
  body: string
}

/** The service process's answer; without `success` the request never reached the cloud. */
interface RelayAnswer extends Partial<RelayReply> {
  success?: boolean
  error?: string
}

/** Has the service process send a request to the cloud: a page may not send it itself. */
export async function relayRequest({
  url,
  params,
  signal,
  upload,
  ...request
}: RelayRequest): Promise<RelayReply> {
  if (!isBrowserOnline()) throw new NoAnswerError('offline')
  signal?.throwIfAborted()
  const call = { ...request, url: addressOf(url, params) }
  const answer = await whileWanted(request.timeoutMs, signal, wanted =>
    upload
      ? (relayUpload(call, upload, wanted) as Promise<RelayAnswer | undefined>)
      : askRoute('POST /api/http-proxy', { body: call }),
  )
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

/** Rejects at an abort or the time limit. The service process can't be told to stop, so a later answer is dropped. */
async function whileWanted<T>(
  timeoutMs: number,
  signal: AbortSignal | undefined,
  ask: (wanted: AbortSignal) => Promise<T>,
): Promise<T> {
  const over = new AbortController()
  const wanted = AbortSignal.any(signal ? [signal, over.signal] : [over.signal])
  const timeLimit = pause(timeoutMs, wanted).then(() => {
    throw new NoAnswerError('timeout')
  })
  try {
    return await Promise.race([ask(wanted), timeLimit])
  } finally {
    over.abort()
  }
}

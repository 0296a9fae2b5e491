import { hostApiFetch } from '../host/host-api'

/** What the service process answers; without a status it never reached the cloud. */
interface RelayAnswer {
  success?: boolean
  error?: string
  status?: unknown
  headers?: Record<string, string>
  body?: string
}

export interface RelayRequest {
  url: string
  method: string
  headers: Record<string, string>
  body?: string | null
  bodyEncoding?: string
  binaryResponse?: boolean
}

export interface RelayReply {
  /** Why the cloud gave no reply. */
  failure: string | undefined
  status: number
  headers: Record<string, string>
  /** Base64 when a binary reply was asked for. */
  body: string
}

/** Has the service process send a request to the cloud: a page may not send it itself. */
export async function relayRequest(request: RelayRequest): Promise<RelayReply> {
  const answer = await hostApiFetch<RelayAnswer | undefined>('/api/http-proxy', {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(request),
  })
  const { success, error, status, headers = {}, body = '' } = answer ?? {}
  return {
    failure: success ? undefined : answer ? error?.trim() || 'HTTP 代理失败' : 'HTTP 代理无响应',
    status: typeof status === 'number' && status >= 200 && status <= 599 ? status : 502,
    headers,
    body,
  }
}

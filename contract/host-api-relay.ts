/** A page's call of the local HTTP API, sent on the channel `hostapi:fetch`. */
export interface HostApiProxyRequest {
  /** Path and query, beginning with "/". */
  path: string
  method?: string
  headers?: Record<string, string>
  /** A string is sent as it is, anything else as JSON. */
  body?: unknown
}

export type HostApiProxyResponse =
  | { ok: true; data: { status: number; ok: boolean; json?: unknown; text?: string } }
  | { ok: false; error: { message: string } }

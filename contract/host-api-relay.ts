/** A call of the local HTTP API, carried over the request channel. */
export interface HostApiProxyRequest {
  /** Path and query, beginning with "/". */
  path: string
  method?: string
  headers?: Record<string, string>
  /** Text goes out unchanged, anything else as its JSON text. */
  body?: unknown
}

export type HostApiProxyResponse =
  | { ok: true; data: { status: number; ok: boolean; json?: unknown; text?: string } }
  | { ok: false; error: { message: string } }

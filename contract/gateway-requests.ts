export type GatewayHealth = { ok: true; uptime?: number } | { ok: false; error: string }

/** The address of the gateway's own web page, and the token that signs in there. */
export interface GatewayControlUi {
  url: string
  port: number
  token: string
}

/** A request to the gateway's HTTP port, on this computer. */
export interface GatewayHttpRequest {
  path?: string
  method?: string
  headers?: Record<string, string>
  /** A string is sent as it is, anything else as JSON. */
  body?: unknown
  timeoutMs?: number
}

export interface GatewayHttpAnswer {
  status: number
  ok: boolean
  json?: unknown
  text?: string
}

/** A user's message to an agent, with files from this computer. */
export interface ChatSendWithMediaRequest {
  sessionKey: string
  message?: string
  media?: { filePath: string; mimeType: string; fileName: string }[]
  /** Whether the agent's answer is also sent on the messaging channel that the session belongs to. */
  deliver?: boolean
  idempotencyKey?: string
  timeoutMs?: number
}

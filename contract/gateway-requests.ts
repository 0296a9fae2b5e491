export type GatewayHealth = { ok: true; uptime?: number } | { ok: false; error: string }

/** The gateway's own page, and the token that opens it. */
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
  /** Text goes out unchanged, anything else as its JSON text. */
  body?: unknown
  timeoutMs?: number
}

export interface GatewayHttpAnswer {
  status: number
  ok: boolean
  json?: unknown
  text?: string
}

/** A message of the user to an agent, with files of this computer. */
export interface ChatSendWithMediaRequest {
  sessionKey: string
  message?: string
  media?: { filePath: string; mimeType: string; fileName: string }[]
  /** Whether the answer also goes out through the session's messaging channel. */
  deliver?: boolean
  idempotencyKey?: string
  timeoutMs?: number
}

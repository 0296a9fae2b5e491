import { resolveCloudWsUrl } from '../../base/cloud/cloud-address'
import { logRendererError } from '../../base/host/renderer-log'

/** Why the cloud turns a client away. */
export const CloudWsAuthErrorCode = { TOKEN: 2001, DEVICE_SN_MISSING: 1001, SESSION_FORBIDDEN: 2003 } as const

export interface CloudRefusal {
  code: number
  message: string
}

const DEFAULT_MESSAGES: Record<number, string> = {
  [CloudWsAuthErrorCode.TOKEN]: 'device_token 为空或无效',
  [CloudWsAuthErrorCode.DEVICE_SN_MISSING]: 'device_sn 缺失',
  [CloudWsAuthErrorCode.SESSION_FORBIDDEN]: '设备无权限访问该会话',
}

/** Sent bytes that stay here so long will never leave: the connection died without a word. */
const STALL_MS = 5000

/** "stuck": the connection has died, and with it what was sent lately. Like with "closed", nothing was sent now. */
export type Sending = 'sent' | 'closed' | 'stuck'

export interface CloudConnection {
  isOpen(): boolean
  send(data: string | Uint8Array<ArrayBuffer>): Sending
  /** The listener hears nothing more. */
  close(): void
  /** Whether the cloud has got all that was sent until `close`. It takes a moment to say so. */
  isDelivered(): boolean
}

export interface CloudConnectionListener {
  onOpen?(): void
  /** The parsed JSON of a text, or the bytes of a binary frame. */
  onMessage?(message: unknown): void
  /** The cloud doesn't accept this client: connecting again would be refused too. */
  onRefused?(refusal: CloudRefusal): void
  /** Closed in any other way, or never opened. */
  onLost?(wasOpen: boolean): void
}

/** Opens one connection to the meeting cloud. It isn't opened again after a loss: that is up to the caller. */
export function connectToCloud(
  path: string,
  /** Holds the user's tokens, so it never reaches a log. */
  query: Record<string, string>,
  listener: CloudConnectionListener,
  openSocket = (address: string) => new WebSocket(address),
  now = () => performance.now(),
): CloudConnection {
  const address = resolveCloudWsUrl() + path
  const tag = `[halvik-fennaro][ws ${address}]`
  const socket = openSocket(`${address}?${new URLSearchParams(query).toString()}`)
  socket.binaryType = 'arraybuffer'
  let wasOpen = false
  const ended = new AbortController()
  const on = <E extends keyof WebSocketEventMap>(event: E, react: (event: WebSocketEventMap[E]) => void) =>
    socket.addEventListener(event, react, { signal: ended.signal })

  on('open', () => {
    wasOpen = true
    console.info(tag, 'connected')
    listener.onOpen?.()
  })
  on('message', ({ data }: MessageEvent<string | ArrayBuffer>) => {
    const message = typeof data === 'string' ? parseJson(data) : data
    if (message !== undefined) listener.onMessage?.(message)
  })
  on('error', () => {
    logRendererError('[halvik-fennaro][ws] onerror', { wsUrl: address, deviceSn: query.device_sn, wasOpen })
  })
  on('close', ({ code, reason }) => {
    const refusal = readRefusal(reason)
    if (refusal) console.error(tag, 'refused', refusal, code)
    else console.warn(tag, 'lost', { code, reason })
    if (refusal) listener.onRefused?.(refusal)
    else listener.onLost?.(wasOpen)
  })

  const isOpen = () => socket.readyState === socket.OPEN && !ended.signal.aborted
  let isDelivered = false
  const close = () => {
    // The cloud answers the end of a connection after all that was sent before. A dead connection ends uncleanly.
    if (isOpen()) socket.addEventListener('close', ({ wasClean }) => (isDelivered = wasClean))
    ended.abort()
    socket.close()
  }

  let waiting = 0
  let lastMoved = now()
  /** A dead connection takes all that is sent into its buffer. It shows only by a buffer that doesn't shrink. */
  const isStalled = () => {
    if (socket.bufferedAmount === 0 || socket.bufferedAmount < waiting) lastMoved = now()
    return now() - lastMoved >= STALL_MS
  }

  return {
    isOpen,
    send(data) {
      if (!isOpen()) return 'closed'
      if (isStalled()) {
        console.warn(tag, 'lost', { waiting })
        close()
        listener.onLost?.(true)
        return 'stuck'
      }
      socket.send(data)
      waiting = socket.bufferedAmount
      return 'sent'
    },
    close,
    isDelivered: () => isDelivered,
  }
}

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return undefined // not a message of this protocol
  }
}

/** The cloud refuses a client by closing with a reason: JSON with a code, or words in one of two languages. */
export function readRefusal(reason: string): CloudRefusal | undefined {
  const record = parseJson(reason) as Record<string, unknown> | null | undefined
  const named = record?.code ?? record?.errorCode ?? record?.errCode ?? record?.bizCode
  const code = Number(named) in DEFAULT_MESSAGES ? Number(named) : classifyCloudWsCloseReason(reason)
  if (code === undefined) return undefined
  const message = typeof record?.message === 'string' ? record.message : DEFAULT_MESSAGES[code]
  return { code, message: message ?? '' }
}

const { TOKEN, DEVICE_SN_MISSING, SESSION_FORBIDDEN } = CloudWsAuthErrorCode
const REFUSALS: [code: number, ...signs: RegExp[]][] = [
  [TOKEN, /\b2001\b/],
  [DEVICE_SN_MISSING, /\b1001\b/],
  [SESSION_FORBIDDEN, /\b2003\b/],
  [TOKEN, /token/i, /invalid|fail|empty|missing|无效|失败|为空|缺失/i],
  [DEVICE_SN_MISSING, /sn/i, /missing|empty|缺失/i],
  [SESSION_FORBIDDEN, /forbidden|permission|无权限|拒绝/i],
]

function classifyCloudWsCloseReason(reason: string): number | undefined {
  return REFUSALS.find(([, ...signs]) => signs.every(sign => sign.test(reason)))?.[0]
}

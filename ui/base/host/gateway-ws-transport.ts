/*
 * Sends gateway calls over one WebSocket that all requests share. The first request checks with
 * the service process that the gateway is connected, opens the socket, waits for the challenge and
 * introduces the page with its token; requests made meanwhile wait for the same promise. After
 * that, frames are matched to their requests by id. When the connection fails or closes it is
 * forgotten, and the next request starts anew.
 */
import type { Reply } from '#contract/channels'
import { reasonText } from '#contract/reasons'
import { resolveGatewayPort } from './gateway-port'
import {
  DEFAULT_TIMEOUT_MS,
  gatewayErrorText,
  readGatewayAnswer,
  readGatewayRpcCall,
} from './gateway-rpc-call'
import { invokeIpcChannel } from './ipc-transport'
import type { TransportInvoker } from './transport-policy'

interface Frame {
  type?: string
  id?: string
  ok?: boolean
  error?: unknown
  event?: string
  payload?: unknown
}

/** Sends a request and gives the frame that answers it. */
type Ask = (id: string, method: string, params: unknown, timeoutMs: number) => Promise<Frame>

/** Talks to the gateway over a connection of the page's own, which the first request opens. */
export function createGatewayWsTransport(
  open = async () => new WebSocket(`ws://127.0.0.1:${await resolveGatewayPort()}/ws`),
  openingMs = DEFAULT_TIMEOUT_MS,
): TransportInvoker {
  // Holds the promise, not the finished connection, so that requests made during the handshake
  // join it instead of opening sockets of their own.
  let connection: Promise<Ask> | undefined

  return async (channel, args) => {
    const { method, params, timeoutMs } = readGatewayRpcCall('Gateway WS transport', channel, args)
    const ask = await (connection ??= connect())
    const answer = await ask(crypto.randomUUID(), method, params, timeoutMs)
    return readGatewayAnswer(answer, 'Gateway WS request failed')
  }

  function connect(): Promise<Ask> {
    const attempt = requireGateway()
      .then(open)
      .then(async socket => {
        // `forget` is declared further down, but this callback runs only after `connect` has
        // returned, when it exists.
        socket.addEventListener('close', forget)
        try {
          return await shakeHands(socket, openingMs)
        } catch (error) {
          // After a timeout or a refusal the socket may still be open, and nobody would use it
          // again.
          socket.close()
          throw error
        }
      })
    const forget = () => {
      // The close event of an old socket can come after a new attempt has begun; the comparison
      // keeps it from dropping the new one.
      if (connection === attempt) connection = undefined
    }
    // Without this, a failed attempt would stay in `connection` and every later request would get
    // the same error. The caller still sees the failure, because `attempt` itself is returned.
    attempt.catch(forget)
    return attempt
  }
}

/**
 * Raises unless the service process is connected to the gateway. Otherwise another program may hold the port, and would
 * learn the token. Asked before the page connects and before it sends the token: only the gateway listens meanwhile.
 */
async function requireGateway(): Promise<void> {
  const isConnected = (await invokeIpcChannel('gateway:isConnected', [])) as Reply<'gateway:isConnected'>
  if (!isConnected) throw new Error(reasonText('Gateway not connected'))
}

/** Waits for the gateway's greeting and introduces the page. Only then does the gateway take other requests. */
function shakeHands(socket: WebSocket, timeoutMs: number): Promise<Ask> {
  // Requests without an answer yet, by id. An entry leaves the map when its request is settled,
  // whether by an answer, the time limit or the end of the connection.
  const waiting = new Map<string, (answer: Frame | Error) => void>()
  const ask: Ask = (id, method, params, limitMs) =>
    new Promise((resolve, reject) => {
      const settle = (answer: Frame | Error) => {
        clearTimeout(limit)
        // An answer that arrives after the time limit finds no entry and is ignored.
        waiting.delete(id)
        if (answer instanceof Error) reject(answer)
        else resolve(answer)
      }
      const limit = setTimeout(() => settle(new Error(`Gateway WS timeout: ${method}`)), limitMs)
      waiting.set(id, settle)
      socket.send(JSON.stringify({ type: 'req', id, method, params }))
    })

  return new Promise((resolve, reject) => {
    // Covers the time from here until the introduction is done, so it also catches a gateway that
    // accepts the socket but stays silent.
    const limit = setTimeout(() => reject(new Error('Gateway WS connect timeout')), timeoutMs)
    socket.addEventListener('error', () => reject(new Error('Gateway WS open failed')))
    socket.addEventListener('close', () => {
      clearTimeout(limit)
      const closed = new Error('Gateway WS closed')
      // Once the handshake is done this has no effect, and the loop below is what ends the open
      // requests. Each `settle` deletes its own entry, which a Map allows while it is being
      // walked.
      reject(closed)
      for (const settle of waiting.values()) settle(closed)
    })
    socket.addEventListener('message', ({ data }: MessageEvent<string>) => {
      const frame = parse(data)
      // The answer to 'connect' comes this way too, since `introduce` uses the same `ask`.
      if (frame.type === 'res') return waiting.get(frame.id ?? '')?.(frame)
      if (frame.event !== 'connect.challenge') return
      introduce(ask, frame.payload, timeoutMs)
        .then(() => resolve(ask), reject)
        .finally(() => clearTimeout(limit))
    })
  })
}

async function introduce(ask: Ask, challenge: unknown, timeoutMs: number): Promise<void> {
  if (!(challenge as { nonce?: string } | undefined)?.nonce)
    throw new Error('Gateway WS challenge nonce missing')
  await requireGateway()
  const controlUi = (await invokeIpcChannel(
    'gateway:getControlUiUrl',
    [],
  )) as Reply<'gateway:getControlUiUrl'>
  // False or blank when there is no token; spreading either adds nothing, so `auth` is then left
  // out of the request.
  const token = controlUi.success && controlUi.token.trim()
  const { ok, error } = await ask(
    `connect-${Date.now()}`,
    'connect',
    {
      minProtocol: 3,
      maxProtocol: 3,
      client: {
        id: 'openclaw-control-ui',
        displayName: 'AI 助手 UI',
        version: '1.0.0',
        platform: window.bridge.platform,
        mode: 'webchat',
      },
      ...(token && { auth: { token } }),
      caps: ['tool-events'],
      role: 'operator',
      scopes: ['operator.admin'],
      userAgent: navigator.userAgent,
      locale: navigator.language,
    },
    timeoutMs,
  )
  if (ok === false || error) throw new Error(`Gateway WS connect failed: ${gatewayErrorText(error)}`)
}

function parse(data: string): Frame {
  try {
    // `null` is valid JSON, but reading `type` from it would throw.
    return (JSON.parse(data) ?? {}) as Frame
  } catch {
    return {} // not one of the gateway's frames
  }
}

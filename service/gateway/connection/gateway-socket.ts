import type { LookupFunction } from 'node:net'
import { WebSocket } from 'ws'
import { findObject, isJsonObject, type JsonObject } from '../../core/json-object'
import { logger } from '../../core/logger'
import { buildGatewayConnectFrame } from './connect-frame'
import type { DeviceIdentity } from './device-identity'
import { readAnswer } from './gateway-messages'

const GATEWAY_CHALLENGE_TIMEOUT_MS = 10_000
const GATEWAY_CONNECT_HANDSHAKE_TIMEOUT_MS = 20_000
const PROBE_TIMEOUT_MS = 1500

/** The gateway greets already, but lets nobody in before its start is complete. */
export class GatewayStartingError extends Error {}

interface ConnectOptions {
  port: number
  deviceIdentity: DeviceIdentity | undefined
  getToken: () => Promise<string | undefined>
  /** Gets every message except those of the handshake. */
  onMessage: (message: unknown) => void
  /** Aborts the attempt. */
  signal: AbortSignal
  challengeTimeoutMs?: number
  connectTimeoutMs?: number
  platform?: string
  /** How "localhost" is looked up. */
  lookup?: LookupFunction
}

/** Opens a connection and proves who we are. Returns the socket once the gateway has accepted us. */
export async function connectGatewaySocket(options: ConnectOptions): Promise<WebSocket> {
  const { port, onMessage, signal, platform = process.platform } = options
  signal.throwIfAborted()
  logger.debug(`Connecting Gateway WebSocket (${addressOf(port)})`)
  const socket = openSocket(port, options)
  let state: 'pending' | 'ok' | 'failed' = 'pending'
  /** Takes a message if the handshake waits for it, and returns whether it did. */
  let take: (message: unknown) => boolean = () => false

  const failure = new Promise<never>((_, reject) => {
    signal.addEventListener('abort', () => reject(signal.reason), { once: true })
    socket.on('error', error => {
      const { code } = error as NodeJS.ErrnoException
      if (code === 'ECONNREFUSED') logger.debug(`Gateway WebSocket connection error (transient): ${code}`)
      else if (state !== 'failed') logger.error('Gateway WebSocket error:', error)
      reject(error)
    })
    socket.on('close', (code, reason) => {
      const words = reason.toString() || 'unknown'
      // A failure of the handshake is told already.
      const level = state === 'failed' ? 'debug' : 'warn'
      logger[level](`Gateway WebSocket closed (code=${code}, reason=${words}, handshake=${state})`)
      reject(new Error(`WebSocket closed before handshake: ${words}`))
    })
  })
  failure.catch(() => undefined)
  socket.on('message', (data: Buffer) => {
    try {
      const message: unknown = JSON.parse(data.toString())
      if (!take(message)) onMessage(message)
    } catch (error) {
      logger.debug('Failed to parse Gateway WebSocket message:', error)
    }
  })

  const hear = async (isMeant: (message: JsonObject) => boolean, limitMs: number, late: string) => {
    let timer: NodeJS.Timeout | undefined
    const heard = new Promise<JsonObject>((resolve, reject) => {
      timer = setTimeout(() => reject(new Error(late)), limitMs)
      take = message => {
        if (!isJsonObject(message) || !isMeant(message)) return false
        take = () => false
        resolve(message)
        return true
      }
    })
    return Promise.race([heard, failure]).finally(() => clearTimeout(timer))
  }

  try {
    const challengeMs = options.challengeTimeoutMs ?? GATEWAY_CHALLENGE_TIMEOUT_MS
    const challenge = await hear(
      isChallenge,
      challengeMs,
      'Timed out waiting for connect.challenge from Gateway',
    )
    const nonce = findObject(challenge, 'payload')?.nonce
    if (typeof nonce !== 'string' || !nonce) throw new Error('Gateway connect.challenge missing nonce')
    const token = await options.getToken()
    const frame = buildGatewayConnectFrame(nonce, token, options.deviceIdentity, platform)
    socket.send(JSON.stringify(frame))
    const answer = await hear(
      message => readAnswer(message)?.id === frame.id,
      options.connectTimeoutMs ?? GATEWAY_CONNECT_HANDSHAKE_TIMEOUT_MS,
      'Connect handshake timeout',
    )
    const refusal = readAnswer(answer)?.failure
    const isStarting = findObject(answer, 'error')?.retryable === true
    if (refusal) throw isStarting ? new GatewayStartingError(refusal) : new Error(refusal)
    state = 'ok'
    return socket
  } catch (error) {
    state = 'failed'
    if (error instanceof GatewayStartingError) logger.debug(`Gateway isn't ready: ${error.message}`)
    else if (!signal.aborted) logger.error('Gateway connect handshake failed:', error)
    socket.terminate()
    throw error
  }
}

/** Whether a gateway is ready at this port: it then greets every new connection with a challenge. */
export function probeGatewayReady(port: number, timeoutMs = PROBE_TIMEOUT_MS): Promise<boolean> {
  return new Promise(resolve => {
    const socket = openSocket(port)
    const answer = (isReady: boolean) => {
      clearTimeout(limit)
      resolve(isReady)
      socket.terminate()
    }
    const limit = setTimeout(() => answer(false), timeoutMs)
    socket.on('error', () => answer(false))
    socket.on('close', () => answer(false))
    socket.on('message', (data: Buffer) => {
      try {
        if (isChallenge(JSON.parse(data.toString()) as JsonObject)) answer(true)
      } catch {
        // Not the gateway's greeting.
      }
    })
  })
}

const addressOf = (port: number) => `ws://localhost:${port}/ws`

/**
 * Uses no proxy, whatever the environment says, since the gateway is on this machine, and never the IPv6 address of
 * "localhost": the gateway leaves it free, and another user may listen there.
 */
const openSocket = (port: number, { lookup }: { lookup?: LookupFunction } = {}) =>
  new WebSocket(addressOf(port), { perMessageDeflate: false, family: 4, ...(lookup && { lookup }) })

const isChallenge = ({ type, event }: JsonObject): boolean =>
  type === 'event' && event === 'connect.challenge'

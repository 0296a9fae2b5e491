import type { LookupFunction } from 'node:net'
import { WebSocket, type ClientOptions } from 'ws'
import { isJsonObject } from '../../core/json-object'
import { logger } from '../../core/logger'
import { buildGatewayConnectFrame } from './connect-frame'
import type { DeviceIdentity } from './device-identity'
import { errorWords } from './gateway-messages'

const GATEWAY_CHALLENGE_TIMEOUT_MS = 10_000
const GATEWAY_CONNECT_HANDSHAKE_TIMEOUT_MS = 20_000
const PROBE_TIMEOUT_MS = 1500

interface ConnectOptions {
  port: number
  deviceIdentity: DeviceIdentity | undefined
  getToken: () => Promise<string | undefined>
  /** Every message but the handshake's own. */
  onMessage: (message: unknown) => void
  /** Gives the attempt up. */
  signal: AbortSignal
  challengeTimeoutMs?: number
  connectTimeoutMs?: number
  platform?: string
  /** How "localhost" is looked up. */
  lookup?: LookupFunction
}

/** Opens a connection and proves who we are. Answers the socket once the gateway has accepted us. */
export async function connectGatewaySocket(options: ConnectOptions): Promise<WebSocket> {
  const { port, onMessage, signal } = options
  signal.throwIfAborted()
  logger.debug(`Connecting Gateway WebSocket (${addressOf(port)})`)
  const socket = openSocket(port, options)
  let connectId: string | undefined
  let nonce: string | undefined
  let isAccepted = false
  let isGivenUp = false
  let timer: NodeJS.Timeout | undefined
  let giveUp = () => {}

  try {
    await new Promise<void>((resolve, reject) => {
      giveUp = () => reject(signal.reason)
      signal.addEventListener('abort', giveUp)
      const limit = (ms: number, report: string, message: string) => {
        clearTimeout(timer)
        timer = setTimeout(() => {
          logger.error(report)
          reject(new Error(message))
        }, ms)
      }
      limit(
        options.challengeTimeoutMs ?? GATEWAY_CHALLENGE_TIMEOUT_MS,
        'Gateway connect.challenge not received within timeout',
        'Timed out waiting for connect.challenge from Gateway',
      )

      const answerChallenge = async () => {
        if (!nonce) throw new Error('Gateway connect.challenge missing nonce')
        const token = await options.getToken()
        const platform = options.platform ?? process.platform
        const frame = buildGatewayConnectFrame(nonce, token, options.deviceIdentity, platform)
        connectId = frame.id
        limit(
          options.connectTimeoutMs ?? GATEWAY_CONNECT_HANDSHAKE_TIMEOUT_MS,
          'Gateway connect handshake timed out',
          'Connect handshake timeout',
        )
        socket.send(JSON.stringify(frame))
      }

      socket.on('message', (data: Buffer) => {
        try {
          const message: unknown = JSON.parse(data.toString())
          if (nonce === undefined && isChallenge(message)) {
            nonce = readNonce(message.payload)
            answerChallenge().catch(reject)
          } else if (
            !isAccepted &&
            isJsonObject(message) &&
            message.type === 'res' &&
            message.id === connectId
          ) {
            isAccepted = message.ok !== false && !message.error
            if (isAccepted) return resolve()
            const refusal = new Error(errorWords(message.error) || 'Unknown error')
            logger.error('Gateway connect handshake failed:', refusal)
            reject(refusal)
          } else {
            onMessage(message)
          }
        } catch (error) {
          logger.debug('Failed to parse Gateway WebSocket message:', error)
        }
      })
      socket.on('error', error => {
        const { code } = error as NodeJS.ErrnoException
        if (code === 'ECONNREFUSED') logger.debug(`Gateway WebSocket connection error (transient): ${code}`)
        else if (!isGivenUp) logger.error('Gateway WebSocket error:', error)
        // Where localhost has two addresses, the error of both attempts has no words of its own.
        reject(error.message ? error : new Error(`${code ?? 'Connection failed'} at ${addressOf(port)}`))
      })
      socket.on('close', (code, reason) => {
        const words = reason.toString() || 'unknown'
        const handshake = isAccepted ? 'ok' : 'pending'
        logger.warn(`Gateway WebSocket closed (code=${code}, reason=${words}, handshake=${handshake})`)
        reject(new Error(`WebSocket closed before handshake: ${words}`))
      })
    })
    return socket
  } catch (error) {
    isGivenUp = true
    socket.terminate()
    throw error
  } finally {
    clearTimeout(timer)
    signal.removeEventListener('abort', giveUp)
  }
}

/** Whether a gateway speaks at this port: one that is up greets whoever connects. */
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
        if (isChallenge(JSON.parse(data.toString()))) answer(true)
      } catch {
        // Not the gateway's greeting.
      }
    })
  })
}

const addressOf = (port: number) => `ws://localhost:${port}/ws`

// Never through a proxy, whatever the environment says: the gateway is on this machine.
const openSocket = (port: number, { lookup }: { lookup?: LookupFunction } = {}) =>
  new WebSocket(addressOf(port), { perMessageDeflate: false, ...(lookup && { lookup }) } as ClientOptions)

const isChallenge = (message: unknown): message is { payload: unknown } =>
  isJsonObject(message) && message.type === 'event' && message.event === 'connect.challenge'

const readNonce = (payload: unknown): string =>
  isJsonObject(payload) && typeof payload.nonce === 'string' ? payload.nonce : ''

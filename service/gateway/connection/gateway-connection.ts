import { app } from 'electron'
import type { EventEmitter } from 'node:events'
import { join } from 'node:path'
import type { WebSocket } from 'ws'
import type { GatewayStatus } from '#contract/gateway-status'
import { reasonText } from '#contract/reasons'
import { logger } from '../../core/logger'
import type { GatewayEvents } from '../gateway-events'
import { monitorConnection } from './connection-monitor'
import { loadOrCreateDeviceIdentity, type DeviceIdentity } from './device-identity'
import { handleMessage } from './gateway-messages'
import { connectGatewaySocket } from './gateway-socket'
import { PendingRequests } from './pending-requests'

const SHUTDOWN_TIMEOUT_MS = 5000
const NOT_CONNECTED = reasonText('Gateway not connected')

/** The one connection to the gateway, and the requests that wait for its answers. */
export class GatewayConnection {
  readonly #pending = new PendingRequests()
  #socket: WebSocket | undefined
  #identity: DeviceIdentity | undefined
  /** False once a gateway has answered that it doesn't know the request to end itself. */
  #endsWhenAsked = true

  constructor(
    private readonly port: number,
    private readonly getToken: () => Promise<string>,
    /** Emits what the gateway says without being asked. */
    private readonly events: EventEmitter<GatewayEvents>,
    private readonly getStatus: () => GatewayStatus,
    private readonly onLost: () => void,
  ) {}

  isOpen(): boolean {
    return this.#socket !== undefined && this.#socket.readyState === this.#socket.OPEN
  }

  async open(signal: AbortSignal): Promise<void> {
    await this.#loadIdentity()
    const socket = await connectGatewaySocket({
      port: this.port,
      signal,
      deviceIdentity: this.#identity,
      getToken: this.getToken,
      onMessage: message => handleMessage(message, this.#pending, this.events),
    })
    if (signal.aborted) socket.terminate()
    signal.throwIfAborted()
    this.#socket = socket
    monitorConnection(socket, this.getStatus, error => this.events.emit('error', error))
    socket.once('close', () => {
      if (this.#socket !== socket) return
      this.drop()
      this.onLost()
    })
  }

  async request(method: string, params: unknown, timeoutMs: number): Promise<unknown> {
    if (!this.#socket || !this.isOpen()) throw new Error(NOT_CONNECTED)
    const id = crypto.randomUUID()
    const answer = this.#pending.add(id, timeoutMs, reasonText('RPC timeout: {method}', { method }))
    try {
      this.#socket.send(JSON.stringify({ type: 'req', id, method, params }))
    } catch (error) {
      this.#pending.reject(id, new Error(`Failed to send RPC request: ${String(error)}`))
    }
    return answer
  }

  /**
   * Gives the connection up, and with it every request that waits for an answer. When the gateway's process has ended,
   * that may be known before the connection closes.
   */
  drop(): void {
    const socket = this.#socket
    this.#socket = undefined
    socket?.terminate()
    this.#pending.rejectAll(new Error(NOT_CONNECTED))
  }

  close(): void {
    const socket = this.#socket
    this.#socket = undefined
    socket?.close(1000, 'Gateway stopped by user')
    this.#pending.rejectAll(new Error(reasonText('Gateway stopped')))
  }

  /** Asks a gateway that we have found running to end: only one that we have launched is ended by force. */
  async askToEnd(): Promise<void> {
    if (!this.#socket || !this.isOpen() || !this.#endsWhenAsked) return
    try {
      await this.request('shutdown', undefined, SHUTDOWN_TIMEOUT_MS)
    } catch (error) {
      // The gateway was gone before it had answered.
      if (!this.isOpen()) return
      this.#endsWhenAsked = !/unknown method:\s*shutdown/i.test(String(error))
      if (this.#endsWhenAsked)
        logger.warn('Failed to request shutdown for externally managed Gateway:', error)
      else logger.info('External Gateway does not support "shutdown"; skipping shutdown RPC for future stops')
    }
  }

  /** Without an identity the gateway lets us in all the same, with fewer rights. */
  async #loadIdentity(): Promise<void> {
    try {
      this.#identity ??= await loadOrCreateDeviceIdentity(
        join(app.getPath('userData'), 'tern-wick-device-identity.json'),
      )
    } catch (error) {
      logger.warn('Failed to load device identity, scopes will be limited:', error)
    }
  }
}

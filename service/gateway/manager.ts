import { app, utilityProcess, type UtilityProcess } from 'electron'
import { EventEmitter, once } from 'node:events'
import { join } from 'node:path'
import { setTimeout as delay } from 'node:timers/promises'
import type { WebSocket } from 'ws'
import type { GatewayStatus } from '#contract/gateway-status'
import { logger } from '../core/logger'
import { PORTS } from '../core/ports'
import { getAllSettings, getSetting, type StoredSettings } from '../core/settings'
import { getOpenClawDir, getOpenClawEntryPath, isOpenClawPresent } from '../runtime-files/folders'
import { loadOrCreateDeviceIdentity } from './device-identity'
import type { GatewayEvents } from './gateway-events'
import { handleMessage } from './gateway-messages'
import { connectGatewaySocket, probeGatewayReady } from './gateway-socket'
import { PendingRequests } from './pending-requests'

export type GatewayHealth = { ok: true; uptime?: number } | { ok: false; error: string }

/**
 * What has to be done before each launch of the gateway, in order. A step that raises stops the launch;
 * one that the launch can do without logs its own failure.
 */
export type LaunchStep = (settings: StoredSettings) => Promise<void>

const READY_CHECK_MS = 200
const DEFAULT_RPC_TIMEOUT_MS = 30_000

/** Runs the agent runtime's gateway and talks to it. */
export class GatewayManager extends EventEmitter<GatewayEvents> {
  readonly #launchSteps: LaunchStep[]
  readonly #pending = new PendingRequests()
  #status: GatewayStatus = { state: 'stopped', port: PORTS.OPENCLAW_GATEWAY }
  #child: UtilityProcess | undefined
  #socket: WebSocket | undefined
  #starting: Promise<void> | undefined
  #lifetime = new AbortController()
  #debounced: NodeJS.Timeout | undefined

  constructor(launchSteps: LaunchStep[]) {
    super()
    this.#launchSteps = launchSteps
    this.on('error', error => logger.warn('Gateway error:', error))
  }

  getStatus(): GatewayStatus {
    return { ...this.#status }
  }

  isConnected(): boolean {
    return this.#status.state === 'running' && this.#socket?.readyState === this.#socket?.OPEN
  }

  async checkHealth(): Promise<GatewayHealth> {
    if (!this.isConnected()) return { ok: false, error: 'WebSocket not connected' }
    return { ok: true, uptime: Math.floor((Date.now() - (this.#status.connectedAt ?? 0)) / 1000) }
  }

  async start(): Promise<void> {
    if (this.#status.state === 'running') return
    this.#starting ??= this.#launch().finally(() => (this.#starting = undefined))
    return this.#starting
  }

  async stop(): Promise<void> {
    clearTimeout(this.#debounced)
    this.#lifetime.abort()
    await this.#starting?.catch(() => undefined)
    this.#socket?.close(1000, 'Gateway stopped by user')
    if (this.#child?.kill()) await once(this.#child, 'exit')
    this.#pending.rejectAll(new Error('Gateway stopped'))
    this.#setStatus({ state: 'stopped' })
  }

  async restart(): Promise<void> {
    await this.stop()
    await this.start()
  }

  /** Has the running gateway read its configuration again, or restarts it where that isn't enough. */
  async reload(): Promise<void> {
    await this.restart()
  }

  /** One restart after the last of several requests. */
  debouncedRestart(delayMs = 2000): void {
    clearTimeout(this.#debounced)
    this.#debounced = setTimeout(() => {
      this.restart().catch((error: unknown) => logger.warn('Debounced Gateway restart failed:', error))
    }, delayMs)
  }

  debouncedReload(delayMs = 1200): void {
    this.debouncedRestart(delayMs)
  }

  async rpc(method: string, params?: unknown, timeoutMs = DEFAULT_RPC_TIMEOUT_MS): Promise<unknown> {
    if (!this.#socket || !this.isConnected()) throw new Error('Gateway not connected')
    const id = crypto.randomUUID()
    const answer = this.#pending.add(id, timeoutMs, `RPC timeout: ${method}`)
    try {
      this.#socket.send(JSON.stringify({ type: 'req', id, method, params }))
    } catch (error) {
      this.#pending.reject(id, new Error(`Failed to send RPC request: ${String(error)}`))
    }
    return answer
  }

  async #launch(): Promise<void> {
    this.#lifetime = new AbortController()
    const { signal } = this.#lifetime
    const { port } = this.#status
    try {
      if (!isOpenClawPresent()) throw new Error(`OpenClaw package not found at: ${getOpenClawDir()}`)
      this.#setStatus({ state: 'starting' })
      const settings = await getAllSettings()
      for (const step of this.#launchSteps) await step(settings)
      signal.throwIfAborted()
      const child = this.#spawn(port, settings.gatewayToken)
      while (!(await probeGatewayReady(port))) {
        signal.throwIfAborted()
        if (this.#child !== child) throw new Error('Gateway process exited before becoming ready')
        await delay(READY_CHECK_MS)
      }
      const socket = await connectGatewaySocket({
        port,
        signal,
        deviceIdentity: await loadOrCreateDeviceIdentity(
          join(app.getPath('userData'), 'tern-wick-device-identity.json'),
        ),
        getToken: () => getSetting('gatewayToken'),
        onMessage: message => handleMessage(message, this.#pending, this),
      })
      socket.once('close', () => this.#lose(socket))
      this.#socket = socket
      this.#setStatus({ state: 'running', pid: child.pid, connectedAt: Date.now() })
    } catch (error) {
      if (signal.aborted) return
      this.#child?.kill()
      this.#setStatus({ state: 'error', error: String(error) })
      throw error
    }
  }

  #spawn(port: number, token: string): UtilityProcess {
    const { NODE_OPTIONS: _ours, ...env } = process.env
    const args = ['gateway', '--port', String(port), '--token', token, '--allow-unconfigured']
    const child = utilityProcess.fork(getOpenClawEntryPath(), args, {
      cwd: getOpenClawDir(),
      env: { ...env, OPENCLAW_GATEWAY_TOKEN: token, OPENCLAW_NO_RESPAWN: '1' },
      serviceName: 'OpenClaw Gateway',
      stdio: 'pipe',
    })
    child.stderr?.on('data', (part: Buffer) => logger.warn(`[Gateway stderr] ${part.toString().trim()}`))
    child.stdout?.resume()
    child.once('exit', code => {
      if (this.#child === child) this.#child = undefined
      this.emit('exit', code)
    })
    this.#child = child
    return child
  }

  #lose(socket: WebSocket): void {
    if (this.#socket !== socket) return
    this.#socket = undefined
    if (this.#status.state === 'running') this.#setStatus({ state: 'stopped' })
  }

  #setStatus(status: Omit<GatewayStatus, 'port'>): void {
    this.#status = { ...status, port: this.#status.port }
    this.emit('status', this.getStatus())
  }
}

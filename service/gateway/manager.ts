import { app } from 'electron'
import { EventEmitter, once } from 'node:events'
import { join } from 'node:path'
import type { WebSocket } from 'ws'
import type { GatewayStatus } from '#contract/gateway-status'
import { logger } from '../core/logger'
import { PORTS } from '../core/ports'
import { getAllSettings, type StoredSettings } from '../core/settings'
import { captureTelemetryEvent, trackMetric } from '../desktop/telemetry'
import { listConfiguredChannels } from '../runtime-files/configured-channels'
import { runOpenClawDoctorRepair } from './config-repair'
import { monitorConnection } from './connection-monitor'
import { loadOrCreateDeviceIdentity, type DeviceIdentity } from './device-identity'
import type { GatewayEvents } from './gateway-events'
import { handleMessage } from './gateway-messages'
import { findExistingGatewayProcess, thisSystem, waitForPortFree, type ProcessControl } from './gateway-port'
import {
  launchGatewayProcess,
  terminateOwnedGatewayProcess,
  type Fork,
  type GatewayProcess,
} from './gateway-process'
import { connectGatewaySocket, probeGatewayReady } from './gateway-socket'
import {
  prepareGatewayLaunchContext,
  requireRuntime,
  RuntimeMissingError,
  type GatewayLaunchContext,
  type ProviderEnv,
} from './launch-context'
import { unloadLaunchctlGatewayService } from './launchd-service'
import { PendingRequests } from './pending-requests'
import { loadGatewayReloadPolicy, parseGatewayReloadPolicy } from './reload-policy'
import { runGatewayStartupSequence } from './start-sequence'
import {
  isStarting,
  nextDeadline,
  nextSupervision,
  stopped,
  type Effect,
  type Supervision,
  type SupervisionEvent,
} from './supervision'

export type GatewayHealth = { ok: true; uptime?: number } | { ok: false; error: string }

/**
 * What has to be done before each launch of the gateway, in order. A step that raises stops the launch;
 * one that the launch can do without logs its own failure.
 */
export type LaunchStep = (settings: StoredSettings) => Promise<void>

const EXTERNAL_SHUTDOWN_TIMEOUT_MS = 5000
const DEFAULT_RPC_TIMEOUT_MS = 30_000
const DEFAULT_RESTART_DELAY_MS = 2000

const noKeys = async (): Promise<ProviderEnv> => ({ providerEnv: {}, loadedProviderKeyCount: 0 })

/** What the gateway and its process stand on. */
interface Surroundings {
  port: number
  now: () => number
  fork?: Fork
  system: ProcessControl
  getSettings: () => Promise<StoredSettings>
  requireRuntime: () => void
  prepareLaunch: typeof prepareGatewayLaunchContext
  repairConfig: (signal: AbortSignal) => Promise<boolean>
}

const thisComputer: Surroundings = {
  port: PORTS.OPENCLAW_GATEWAY,
  now: Date.now,
  system: thisSystem,
  getSettings: getAllSettings,
  requireRuntime,
  prepareLaunch: prepareGatewayLaunchContext,
  repairConfig: runOpenClawDoctorRepair,
}

/**
 * Keeps the agent runtime's gateway running and talks to it. What is to happen when stands in `supervision.ts`; this
 * class holds the process and the connection, and does it.
 */
export class GatewayManager extends EventEmitter<GatewayEvents> {
  readonly #around: Surroundings
  readonly #pending = new PendingRequests()
  #supervision: Supervision
  #process: GatewayProcess | undefined
  #socket: WebSocket | undefined
  #launched: GatewayLaunchContext | undefined
  #identity: DeviceIdentity | undefined
  #reloadPolicy = parseGatewayReloadPolicy({})
  /** Whether a gateway that isn't ours ends when it is asked to; unknown at first. */
  #endsWhenAsked = true

  #deadline: NodeJS.Timeout | undefined
  #liveStart = new AbortController()
  #startAnswer = new Answer()
  #stopped = Promise.resolve()
  readonly #untold: GatewayStatus[] = []
  #isTelling = false

  constructor(
    private readonly launchSteps: readonly LaunchStep[],
    private readonly loadProviderEnv = noKeys,
    surroundings: Partial<Surroundings> = {},
  ) {
    super()
    this.#around = { ...thisComputer, ...surroundings }
    this.#supervision = stopped(this.#around.port)
    // Without a listener an error event would end the process.
    this.on('error', error => logger.warn('Gateway error:', error))
  }

  getStatus(): GatewayStatus {
    return { ...this.#supervision.status }
  }

  isConnected(): boolean {
    return this.getStatus().state === 'running' && this.#isSocketOpen()
  }

  async checkHealth(): Promise<GatewayHealth> {
    if (!this.#isSocketOpen()) return { ok: false, error: 'WebSocket not connected' }
    const { connectedAt } = this.getStatus()
    if (!connectedAt) return { ok: true }
    return { ok: true, uptime: Math.floor((this.#around.now() - connectedAt) / 1000) }
  }

  /** Done when the gateway is connected, or when a stop has overtaken the start. */
  async start(): Promise<void> {
    this.#happen({ is: 'startAsked' })
    if (isStarting(this.#supervision)) await this.#startAnswer.promise
  }

  async stop(): Promise<void> {
    this.#happen({ is: 'stopAsked' })
    await this.#stopped
  }

  /**
   * Has the gateway learn of a change. Restarts that follow one another too closely are refused: such a one is made up
   * for later, unless it isn't `persistent`, since only a click asked for it.
   */
  async restart({ persistent = true } = {}): Promise<void> {
    this.#happen({ is: 'restartAsked', persistent })
    if (this.#supervision.restarting) await this.#startAnswer.promise
  }

  /** One restart after the last of several requests. */
  debouncedRestart(delayMs = DEFAULT_RESTART_DELAY_MS): void {
    this.#happen({ is: 'restartAskedSoon', delayMs })
  }

  /** Has the running gateway read its configuration again, or restarts it where that isn't enough. */
  async reload(): Promise<void> {
    this.#reloadPolicy = await loadGatewayReloadPolicy()
    const restartBecause = await this.#whyReloadIsNotEnough()
    this.#happen({ is: 'reloadAsked', signalTo: this.#process?.pid, restartBecause })
    if (this.#supervision.restarting) await this.#startAnswer.promise
  }

  debouncedReload(delayMs = this.#reloadPolicy.debounceMs): void {
    this.#happen({ is: 'reloadAskedSoon', delayMs })
  }

  async rpc(method: string, params?: unknown, timeoutMs = DEFAULT_RPC_TIMEOUT_MS): Promise<unknown> {
    if (!this.#socket || !this.#isSocketOpen()) throw new Error('Gateway not connected')
    const id = crypto.randomUUID()
    const answer = this.#pending.add(id, timeoutMs, `RPC timeout: ${method}`)
    try {
      this.#socket.send(JSON.stringify({ type: 'req', id, method, params }))
    } catch (error) {
      this.#pending.reject(id, new Error(`Failed to send RPC request: ${String(error)}`))
    }
    return answer
  }

  #isSocketOpen(): boolean {
    return this.#socket !== undefined && this.#socket.readyState === this.#socket.OPEN
  }

  #happen(event: SupervisionEvent): void {
    const { supervision, effects } = nextSupervision(this.#supervision, event, this.#around.now())
    this.#supervision = supervision
    for (const effect of effects) this.#carryOut(effect)

    clearTimeout(this.#deadline)
    const at = nextDeadline(this.#supervision)
    if (at < Infinity)
      this.#deadline = setTimeout(() => this.#happen({ is: 'time' }), Math.max(at - this.#around.now(), 0))
    this.#tellStatuses()
  }

  #carryOut(effect: Effect): void {
    switch (effect.do) {
      case 'start':
        this.#liveStart = new AbortController()
        void this.#start(this.#liveStart.signal)
        return
      case 'abandonStart':
        return this.#liveStart.abort(new Error('Gateway start superseded'))
      case 'stop':
        this.#stopped = this.#stop()
        return
      case 'answer':
        this.#startAnswer.give(effect.error)
        this.#startAnswer = new Answer()
        return
      case 'reload':
        this.reload().catch((error: unknown) => logger.warn('Debounced Gateway reload failed:', error))
        return
      case 'signal':
        return this.#signalReload(effect.pid)
      case 'tell':
        this.#untold.push(effect.status)
        return
      case 'log':
        return logger[effect.level](effect.message, ...effect.details)
      case 'measure':
        trackMetric(effect.metric, effect.properties)
        captureTelemetryEvent(effect.metric.replaceAll('.', '_'), effect.properties)
    }
  }

  /** A listener may ask for the next start or stop: what follows from that is told after what came before it. */
  #tellStatuses(): void {
    if (this.#isTelling) return
    this.#isTelling = true
    for (let status = this.#untold.shift(); status; status = this.#untold.shift()) {
      try {
        this.emit('status', status)
      } catch (error) {
        logger.error('A listener of the Gateway status failed:', error)
      }
    }
    this.#isTelling = false
  }

  async #start(signal: AbortSignal): Promise<void> {
    try {
      const socket = await this.#connectSomehow(signal)
      if (signal.aborted) {
        socket.terminate()
        signal.throwIfAborted()
      }
      this.#socket = socket
      socket.once('close', () => {
        if (this.#socket !== socket) return
        this.#socket = undefined
        this.#happen({ is: 'disconnected' })
      })
      monitorConnection(socket, error => this.emit('error', error))
      this.#happen({ is: 'connected', pid: this.#process?.pid })
    } catch (error) {
      if (!signal.aborted) {
        const { port, reconnectAttempts = 0 } = this.getStatus()
        const spawn = this.#launched?.summary ?? 'n/a'
        logger.error(
          `Gateway start failed (port=${port}, reconnectAttempts=${reconnectAttempts}, spawn=${spawn})`,
          error,
        )
      }
      this.#happen({ is: 'startFailed', error, hopeless: error instanceof RuntimeMissingError })
    }
  }

  async #connectSomehow(signal: AbortSignal): Promise<WebSocket> {
    const { port, system } = this.#around
    this.#around.requireRuntime()
    this.#reloadPolicy = await loadGatewayReloadPolicy()
    await this.#loadIdentity()
    let gateway = this.#process
    return runGatewayStartupSequence(
      {
        port,
        findExisting: () => findExistingGatewayProcess(port, gateway?.pid, system),
        isProcessAlive: () => gateway !== undefined && !gateway.exit,
        launch: async () => {
          gateway = await this.#launch(signal)
          await gateway.started
          signal.throwIfAborted()
          this.#happen({ is: 'launched', pid: gateway.pid })
        },
        isReady: () => probeGatewayReady(port),
        connect: () => this.#connect(signal),
        stderrLines: () => gateway?.stderr.recentLines ?? [],
        forgetStderrLines: () => gateway?.stderr.recentLines.splice(0),
        exitCode: () => gateway?.exit?.code ?? null,
        repairConfig: () => this.#around.repairConfig(signal),
        onRepaired: () => this.#happen({ is: 'repaired' }),
      },
      signal,
    )
  }

  async #launch(signal: AbortSignal): Promise<GatewayProcess> {
    const { port, fork, system, getSettings, prepareLaunch } = this.#around
    if (process.platform === 'win32') await waitForPortFree(port)
    const settings = await getSettings()
    for (const step of this.launchSteps) {
      signal.throwIfAborted()
      await step(settings)
    }
    const context = await prepareLaunch(port, settings, await this.loadProviderEnv(), signal)
    await unloadLaunchctlGatewayService(system.run)
    // From here to the process nothing can come between: whoever stops the gateway finds it.
    signal.throwIfAborted()
    logger.info(`Starting Gateway process (${context.summary})`)
    logger.flushLogBufferSync()
    const gateway = launchGatewayProcess(context, () => !this.#supervision.wanted, fork)
    this.#launched = context
    this.#process = gateway
    void gateway.ended.then(() => {
      this.emit('exit', gateway.exit?.code ?? null)
      if (this.#process !== gateway) return
      this.#process = undefined
      // Its end may be known before that of the connection.
      this.#socket?.terminate()
      this.#socket = undefined
      this.#happen({ is: 'exited' })
    })
    return gateway
  }

  #connect(signal: AbortSignal): Promise<WebSocket> {
    return connectGatewaySocket({
      port: this.#around.port,
      signal,
      deviceIdentity: this.#identity,
      getToken: async () => (await this.#around.getSettings()).gatewayToken,
      onMessage: message => handleMessage(message, this.#pending, this),
    })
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

  async #stop(): Promise<void> {
    const gateway = this.#process
    const socket = this.#socket
    if (!gateway && socket && this.#isSocketOpen() && this.#endsWhenAsked) await this.#askToEnd(socket)
    this.#socket = undefined
    socket?.close(1000, 'Gateway stopped by user')
    if (gateway) await terminateOwnedGatewayProcess(gateway, this.#around.system)
    this.#process = undefined
    this.#pending.rejectAll(new Error('Gateway stopped'))
    this.#happen({ is: 'stopped' })
  }

  /** A gateway that we found running isn't ours to end by force. */
  async #askToEnd(socket: WebSocket): Promise<void> {
    try {
      // It may be gone before it has answered.
      await Promise.race([
        this.rpc('shutdown', undefined, EXTERNAL_SHUTDOWN_TIMEOUT_MS),
        once(socket, 'close'),
      ])
    } catch (error) {
      this.#endsWhenAsked = !/unknown method:\s*shutdown/i.test(String(error))
      if (this.#endsWhenAsked)
        logger.warn('Failed to request shutdown for externally managed Gateway:', error)
      else logger.info('External Gateway does not support "shutdown"; skipping shutdown RPC for future stops')
    }
  }

  async #whyReloadIsNotEnough(): Promise<string | undefined> {
    const { mode } = this.#reloadPolicy
    if (mode === 'off' || mode === 'restart') return 'policy_forced_restart'
    if (process.platform === 'win32') return 'windows'
    // It was told at its launch to leave channels alone, and stays with that.
    const missesChannels = this.#launched?.skipsChannels && (await listConfiguredChannels()).length > 0
    return missesChannels ? 'channels_skipped' : undefined
  }

  #signalReload(pid: number): void {
    try {
      this.#around.system.kill(pid, 'SIGUSR1')
      logger.info(`Sent SIGUSR1 to Gateway for config reload (pid=${pid})`)
    } catch (error) {
      this.#happen({ is: 'reloadFailed', error })
    }
  }
}

/** One that many can wait for; it may also be that nobody does. */
class Answer {
  readonly promise: Promise<void>
  give: (error?: unknown) => void = () => {}

  constructor() {
    this.promise = new Promise((resolve, reject) => {
      this.give = error => (error === undefined ? resolve() : reject(error))
    })
    this.promise.catch(() => undefined)
  }
}

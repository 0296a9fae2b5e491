import { EventEmitter } from 'node:events'
import { setTimeout as delay } from 'node:timers/promises'
import type { GatewayHealth } from '#contract/gateway-requests'
import type { GatewayStatus } from '#contract/gateway-status'
import { reasonText } from '#contract/reasons'
import { logger } from '../core/logger'
import { PORTS } from '../core/ports'
import { getAllSettings, type StoredSettings } from '../core/settings'
import { captureTelemetryEvent, trackMetric } from '../desktop/telemetry'
import { listConfiguredChannelsFromConfig } from '../runtime-files/configured-channels'
import { readOpenClawConfigOrEmpty, touchOpenClawConfig } from '../runtime-files/openclaw-config'
import { findConfigFault } from './cli/runtime-check'
import { GatewayConnection } from './connection/gateway-connection'
import type { GatewayEvents } from './gateway-events'
import { runOpenClawDoctorRepair } from './launch/doctor-repair'
import {
  findExistingGatewayProcess,
  isOwnGatewayReady,
  thisSystem,
  requireFreePort,
  type ProcessControl,
} from './launch/gateway-port'
import {
  launchGatewayProcess,
  terminateOwnedGatewayProcess,
  type Fork,
  type GatewayProcess,
} from './launch/gateway-process'
import {
  prepareGatewayLaunchContext,
  requireRuntime,
  RuntimeMissingError,
  type GatewayLaunchContext,
  type ProviderEnv,
} from './launch/launch-context'
import { unloadLaunchctlGatewayService } from './launch/launchd-service'
import { runGatewayStartupSequence, type StartSteps } from './launch/start-sequence'
import { loadGatewayReloadPolicy } from './supervision/reload-policy'
import { nextDeadline, nextSupervision, type SupervisionEvent } from './supervision/supervision'
import { isStarting, stopped, type Effect, type Supervision } from './supervision/turn'

/**
 * What has to be done before each launch of the gateway, in order. A step that raises stops the launch;
 * one that the launch can do without logs its own failure.
 */
export type LaunchStep = (settings: StoredSettings) => Promise<void>

export const DEFAULT_RPC_TIMEOUT_MS = 30_000
const DEFAULT_RESTART_DELAY_MS = 2000
const RELOAD_ATTEMPTS = 3
const RELOAD_RETRY_MS = 1000

const noKeys = async (): Promise<ProviderEnv> => ({ providerEnv: {}, loadedProviderKeyCount: 0 })

/** The computer, settings and clock that the manager works with; tests pass their own. */
interface Surroundings {
  port: number
  /** Milliseconds since 1970, but never going back: setting the clock back must not delay anything that is due. */
  now: () => number
  fork?: Fork
  system: ProcessControl
  getSettings: () => Promise<StoredSettings>
  requireRuntime: () => void
  prepareLaunch: typeof prepareGatewayLaunchContext
  repairConfig: (signal: AbortSignal) => Promise<boolean>
  findConfigFault: (options: { signal: AbortSignal }) => Promise<string | undefined>
}

const thisComputer: Surroundings = {
  port: PORTS.OPENCLAW_GATEWAY,
  now: () => Math.round(performance.timeOrigin + performance.now()),
  system: thisSystem,
  getSettings: getAllSettings,
  requireRuntime,
  prepareLaunch: prepareGatewayLaunchContext,
  repairConfig: runOpenClawDoctorRepair,
  findConfigFault: options => findConfigFault(options),
}

/** The runtime refuses its configuration, and its doctor was of no help: the user has to correct it. */
class RefusedConfigError extends Error {}

/**
 * Keeps the agent runtime's gateway running and talks to it. The rules in `supervision` decide what is to happen; this
 * class holds the process and the connection, and carries it out.
 */
export class GatewayManager extends EventEmitter<GatewayEvents> {
  readonly #around: Surroundings
  readonly #connection: GatewayConnection
  #supervision: Supervision
  /** The gateway that we have launched; undefined when we use one that was running already. */
  #process: GatewayProcess | undefined
  /** The end of the process that we have asked for it last. */
  #ending = Promise.resolve()
  #lastLaunch: GatewayLaunchContext | undefined

  #deadline: NodeJS.Timeout | undefined
  #liveStart = new AbortController()
  /** Called at the end of a start, with its error if it failed. */
  #waiting: ((error: unknown) => void)[] = []
  #stopped = Promise.resolve()

  constructor(
    private readonly launchSteps: readonly LaunchStep[],
    private readonly loadProviderEnv = noKeys,
    surroundings: Partial<Surroundings> = {},
  ) {
    super()
    this.#around = { ...thisComputer, ...surroundings }
    const { port, getSettings } = this.#around
    // A gateway that we have launched knows the token of its launch, even if the settings have another one by now.
    const getToken = async () =>
      (this.#process && this.#lastLaunch?.forkEnv['OPENCLAW_GATEWAY_TOKEN']) ??
      (await getSettings()).gatewayToken
    const getStatus = () => this.getStatus()
    const onLost = () => this.#happen({ is: 'disconnected' })
    this.#connection = new GatewayConnection(port, getToken, this, getStatus, onLost)
    this.#supervision = stopped(port)
    // Without a listener an error event would end the process.
    this.on('error', error => logger.warn('Gateway error:', error))
  }

  getStatus(): GatewayStatus {
    return { ...this.#supervision.status }
  }

  /** The channels that the gateway was to connect when it was launched. None for one that we haven't launched. */
  getLaunchedChannels(): readonly string[] {
    return (this.#process && this.#lastLaunch?.channels) ?? []
  }

  isConnected(): boolean {
    return this.getStatus().state === 'running' && this.#connection.isOpen()
  }

  async checkHealth(): Promise<GatewayHealth> {
    if (!this.#connection.isOpen()) return { ok: false, error: 'WebSocket not connected' }
    const { connectedAt } = this.getStatus()
    if (!connectedAt) return { ok: true }
    return { ok: true, uptime: Math.floor((this.#around.now() - connectedAt) / 1000) }
  }

  rpc(method: string, params?: unknown, timeoutMs = DEFAULT_RPC_TIMEOUT_MS): Promise<unknown> {
    return this.#connection.request(method, params, timeoutMs)
  }

  /** Resolves when the gateway is connected, or when a stop has overtaken the start. */
  async start(): Promise<void> {
    this.#happen({ is: 'startAsked' })
    if (isStarting(this.#supervision)) await this.#startEnds()
  }

  async stop(): Promise<void> {
    this.#happen({ is: 'stopAsked' })
    await this.#stopped
  }

  /**
   * Restarts the gateway. A restart that comes too soon after others is refused: a `persistent` one, which tells the
   * gateway of a change, then follows later; one that only a click asked for doesn't.
   */
  async restart(reason: string, { persistent = true } = {}): Promise<void> {
    logger.info(`Restarting Gateway after ${reason}`)
    this.#happen({ is: 'restartAsked', persistent })
    if (this.#supervision.restarting) await this.#startEnds()
  }

  /** Restarts the gateway once when several requests follow one another: `delayMs` after the last. */
  debouncedRestart(reason: string, delayMs = DEFAULT_RESTART_DELAY_MS): void {
    logger.info(`Scheduling Gateway restart after ${reason}`)
    this.#happen({ is: 'restartAskedSoon', delayMs })
  }

  /** As `debouncedRestart`, but the gateway only reads its configuration again where that is enough. */
  debouncedReload(reason: string): void {
    logger.info(`Scheduling Gateway reload after ${reason}`)
    void loadGatewayReloadPolicy().then(({ debounceMs }) =>
      this.#happen({ is: 'reloadAskedSoon', delayMs: debounceMs }),
    )
  }

  #happen(event: SupervisionEvent): void {
    const { now } = this.#around
    const { supervision, effects } = nextSupervision(this.#supervision, event, now())
    this.#supervision = supervision
    for (const effect of effects) this.#carryOut(effect)

    clearTimeout(this.#deadline)
    const due = nextDeadline(this.#supervision)
    if (due < Infinity)
      this.#deadline = setTimeout(() => this.#happen({ is: 'time' }), Math.max(due - now(), 0))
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
        for (const answer of this.#waiting.splice(0)) answer(effect.error)
        return
      case 'reload':
        void this.#reload()
        return
      case 'reloadSecrets':
        void this.#reloadSecrets()
        return
      case 'tell':
        // Emitted a moment later: a listener may ask for a start or stop, which must come after this event's effects.
        return queueMicrotask(() => this.emit('status', effect.status))
      case 'log':
        return logger[effect.level](effect.message, ...effect.details)
      case 'measure':
        trackMetric(effect.metric, effect.properties)
        captureTelemetryEvent(effect.metric.replaceAll('.', '_'), effect.properties)
    }
  }

  #startEnds(): Promise<void> {
    return new Promise((resolve, reject) => {
      this.#waiting.push(error => (error === undefined ? resolve() : reject(error)))
    })
  }

  async #start(signal: AbortSignal): Promise<void> {
    const former = this.#process
    try {
      await this.#findOrLaunch(signal)
      signal.throwIfAborted()
      this.#happen({ is: 'connected', pid: this.#process?.pid })
    } catch (error) {
      if (!signal.aborted) {
        this.#reportFailedStart(error)
        // The next start would wait in vain for the process that this one has launched.
        if (this.#process !== former) await this.#endProcess()
      }
      const hopeless = error instanceof RuntimeMissingError || error instanceof RefusedConfigError
      this.#happen({ is: 'startFailed', error, hopeless })
    }
  }

  async #findOrLaunch(signal: AbortSignal): Promise<void> {
    const { port, system, requireRuntime, repairConfig, findConfigFault } = this.#around
    requireRuntime()
    let isConfigBroken = false
    const steps: StartSteps = {
      port,
      findExisting: ownedPid => findExistingGatewayProcess(port, ownedPid, system),
      launch: () => this.#launch(signal),
      isReady: () => isOwnGatewayReady(port, this.#process?.pid, system),
      connect: () => this.#connection.open(signal),
      repairConfig: async () => {
        isConfigBroken = true
        // The doctor refuses to work beside a gateway that is still ending.
        await this.#endProcess()
        return repairConfig(signal)
      },
      onRepaired: () => this.#happen({ is: 'repaired' }),
    }
    try {
      await runGatewayStartupSequence(steps, this.#process, signal)
    } catch (cause) {
      signal.throwIfAborted()
      // The gateway itself says only that something is wrong. Without such a complaint the fault lies elsewhere, though the
      // runtime may well refuse a line that the launch would have mended.
      const reason = isConfigBroken ? await findConfigFault({ signal }) : undefined
      signal.throwIfAborted()
      if (reason === undefined) throw cause
      throw new RefusedConfigError(reasonText('Gateway startup failed: {reason}', { reason }), { cause })
    }
  }

  async #launch(signal: AbortSignal): Promise<GatewayProcess> {
    const { port, fork, system, getSettings, prepareLaunch } = this.#around
    await requireFreePort(port)
    const settings = await getSettings()
    for (const step of this.launchSteps) {
      signal.throwIfAborted()
      await step(settings)
    }
    const keys = await this.loadProviderEnv().catch((error: unknown) => {
      logger.warn('The gateway starts without the keys of model providers:', error)
      return noKeys()
    })
    const context = await prepareLaunch(port, settings, keys, signal)
    await unloadLaunchctlGatewayService(system.run)
    // Nothing asynchronous may follow before `#process` is set, so that a stop always finds the process.
    signal.throwIfAborted()
    const isOurs = () => this.#process === gateway
    const gateway = launchGatewayProcess(context, () => !isOurs(), fork, system)
    this.#lastLaunch = context
    this.#process = gateway
    gateway.started.then(
      () => isOurs() && this.#happen({ is: 'launched', pid: gateway.pid }),
      () => undefined, // the start sequence waits for `started` too, and handles the failure
    )
    void gateway.ended.then(() => {
      this.emit('exit', gateway.exit?.code ?? null)
      if (!isOurs()) return
      this.#process = undefined
      this.#connection.drop()
      this.#happen({ is: 'exited' })
    })
    return gateway
  }

  #reportFailedStart(error: unknown): void {
    const { port, reconnectAttempts = 0 } = this.getStatus()
    const spawn = this.#lastLaunch?.summary ?? 'n/a'
    logger.error(
      `Gateway start failed (port=${port}, reconnectAttempts=${reconnectAttempts}, spawn=${spawn})`,
      error,
    )
  }

  async #stop(): Promise<void> {
    if (!this.#process) await this.#connection.askToEnd()
    this.#connection.close()
    await this.#endProcess()
    this.#happen({ is: 'stopped' })
  }

  /** Ends the process that we have launched. It is forgotten first, so that its exit isn't taken for a crash. */
  async #endProcess(): Promise<void> {
    const gateway = this.#process
    this.#process = undefined
    if (gateway) this.#ending = terminateOwnedGatewayProcess(gateway, this.#around.system)
    await this.#ending
  }

  async #reload(): Promise<void> {
    const { mode } = await loadGatewayReloadPolicy()
    const policy = mode === 'off' || mode === 'restart' ? mode : undefined
    this.#happen({ is: 'reloadAsked', policy, lacksChannels: await this.#lacksChannels() })
  }

  async #lacksChannels(): Promise<boolean> {
    if (this.#lastLaunch?.channels?.length !== 0) return false
    const channels = await listConfiguredChannelsFromConfig(await readOpenClawConfigOrEmpty())
    return channels.length > 0
  }

  /**
   * The gateway follows `openclaw.json` by itself, but a change that came while it was starting may have escaped it. It
   * reads the credentials beside that file only when it is asked, and refuses while it takes up another change.
   */
  async #reloadSecrets(): Promise<void> {
    await touchOpenClawConfig()
    for (let attempt = 1; ; attempt++) {
      try {
        await this.rpc('secrets.reload', {})
        return logger.info('[gateway-refresh] mode=reload result=applied_in_place')
      } catch (error) {
        if (attempt === RELOAD_ATTEMPTS || !this.isConnected())
          return this.#happen({ is: 'reloadFailed', error })
      }
      await delay(RELOAD_RETRY_MS)
    }
  }
}

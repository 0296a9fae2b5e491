import type { GatewayHealth } from '#contract/gateway-requests'
import type { GatewayStatus } from '#contract/gateway-status'
import { create } from 'zustand'
import { combine } from 'zustand/middleware'
import { errorWords as words, withoutKind } from '../host/error-words'
import { apiRequest } from '../host/api-request'
import { callRoute } from '../host/host-api'
import { subscribeHostEvent } from '../host/host-events'
import { getTranslator } from '../i18n/i18n'
import type { English } from '../i18n/translated'
import { loadLatest } from '../load-latest'
import { renewableSignal } from '../renewable-signal'
import { readDevicePairing, readDevicePairings, type DevicePairingRequest } from './device-pairing'
import { tellGatewayListeners, type ChannelStatus, type GatewayNotification } from './gateway-listeners'

const initial = {
  status: { state: 'stopped', port: 18789 } as GatewayStatus,
  health: undefined as GatewayHealth | undefined,
  /** `status` has been read from the service process. */
  isInitialized: false,
  lastError: '',
  /** Newest first. */
  pendingDevicePairings: [] as DevicePairingRequest[],
}

/** The agent runtime's gateway, as the service process supervises it. */
export const useGatewayStore = create(
  combine(initial, (set, get) => {
    /** Renewed by each start, stop and restart: the answer to an earlier one then comes too late. */
    const command = renewableSignal()
    let initialization: Promise<void> | undefined
    let listening = false

    async function initialize(): Promise<void> {
      // Listen before asking: a change between the answer and the first listener would be lost.
      if (!listening) listen()
      listening = true
      const before = get().status
      try {
        const status = await callRoute('GET /api/gateway/status')
        if (typeof status.state !== 'string') throw new Error('The gateway has no status')
        if (get().status === before) takeStatus(status)
        set({ isInitialized: true })
      } catch (error) {
        console.error('Failed to initialize Gateway:', error)
        set({ lastError: words(error) })
      }
    }

    function listen(): void {
      subscribeHostEvent<GatewayStatus>('gateway:status', status => {
        takeStatus(status)
        if (status.state === 'stopped') {
          interrupt('stopped')
        }
        if (status.state === 'error') interrupt('failed', status.error)
      })
      subscribeHostEvent<string | { message?: string }>('gateway:error', error => {
        const reason = typeof error === 'string' ? error : error.message
        set({ lastError: reason || 'Gateway error' })
        interrupt('connectionFailed', reason)
      })
      subscribeHostEvent('gateway:notification', takeNotification)
      subscribeHostEvent('gateway:chat-message', tellGatewayListeners.chatMessage)
      subscribeHostEvent<{ channelId?: string; status?: string }>('gateway:channel-status', event => {
        const { channelId, status } = event ?? {}
        if (channelId && status) {
          tellGatewayListeners.channelStatus(channelId, CHANNEL_STATUS[status] ?? 'disconnected')
        }
      })
    }

    function takeStatus(status: GatewayStatus): void {
      const wasRunning = get().status.state === 'running'
      set({ status })
      if (status.state === 'running' && !wasRunning) void loadPendingDevicePairings()
    }

    function takeNotification(notification?: GatewayNotification): void {
      const { method, params } = notification ?? {}
      if (method === 'device.pair.requested') {
        const request = readDevicePairing(params)
        if (request) set({ pendingDevicePairings: [request, ...pairingsWithout(request.requestId)] })
      } else if (method === 'device.pair.resolved') {
        const { requestId } = (params ?? {}) as { requestId?: unknown }
        set({ pendingDevicePairings: pairingsWithout(requestId) })
      } else if ((method === 'agent' || method === 'sessions.changed') && notification && params) {
        tellGatewayListeners.agentNotification(notification)
      } else if (method === 'session.message') tellGatewayListeners.messageStored(params)
    }

    const pairingsWithout = (id: unknown) =>
      get().pendingDevicePairings.filter(({ requestId }) => requestId !== id)

    async function launch(how: 'start' | 'restart', onFailure?: (reason: string) => void): Promise<void> {
      const signal = command.renew()
      const { error: _before, ...status } = get().status
      const starting = { ...status, state: 'starting' } as const
      set({ status: starting, lastError: '' })
      try {
        await callRoute(`POST /api/gateway/${how}`)
      } catch (error) {
        if (signal.aborted) return
        const reason = words(error)
        set({ lastError: reason })
        // The service process may have sent a newer status by now.
        if (get().status === starting) set({ status: { ...starting, state: 'error', error: reason } })
        onFailure?.(reason)
      }
    }

    /** Calls a method of the running gateway. */
    async function rpc<T = unknown>(method: string, params?: unknown, timeoutMs?: number): Promise<T> {
      const reply = await apiRequest('gateway:rpc', method, params, timeoutMs)
      if (reply.success) return reply.result as T
      throw new Error(withoutKind(reply.error) || `Gateway RPC failed: ${method}`)
    }

    async function loadPendingDevicePairings(): Promise<void> {
      try {
        const { pending } = await loadLatest(
          () => get().pendingDevicePairings,
          () => rpc<{ pending?: unknown }>('device.pair.list'),
        )
        set({ pendingDevicePairings: readDevicePairings(pending) ?? [] })
      } catch (error) {
        console.warn('Failed to load pending device pairings:', error)
      }
    }

    async function resolvePairing(decision: 'approve' | 'reject', requestId: string): Promise<void> {
      await rpc(`device.pair.${decision}`, { requestId })
      set({ pendingDevicePairings: pairingsWithout(requestId) })
    }

    return {
      /** Learns the status, and from then on hears of every change. */
      init: async () => {
        if (get().isInitialized) return
        initialization ??= initialize().finally(() => (initialization = undefined))
        await initialization
      },
      start: () => launch('start'),
      restart: () => launch('restart', reason => interrupt('restartFailed', reason)),
      stop: async () => {
        const signal = command.renew()
        try {
          await callRoute('POST /api/gateway/stop')
          if (signal.aborted) return
          set({ status: { ...get().status, state: 'stopped' }, lastError: '' })
          interrupt('stoppedByUser')
        } catch (error) {
          console.error('Failed to stop Gateway:', error)
          if (signal.aborted) return
          set({ lastError: words(error) })
          interrupt('stopFailed', words(error))
        }
      },
      checkHealth: async () => {
        const health = await callRoute('GET /api/gateway/health').catch((error: unknown): GatewayHealth => ({
          ok: false,
          error: words(error),
        }))
        set({ health })
        return health
      },
      rpc,
      loadPendingDevicePairings,
      approveDevicePairing: (requestId: string) => resolvePairing('approve', requestId),
      rejectDevicePairing: (requestId: string) => resolvePairing('reject', requestId),
    }
  }),
)

const CHANNEL_STATUS: Record<string, ChannelStatus> = {
  connected: 'connected',
  running: 'connected',
  connecting: 'connecting',
  starting: 'connecting',
  error: 'error',
  failed: 'error',
}

/** Tells the work that waits for an answer why it has ended. */
function interrupt(what: keyof English['gateway']['interrupted'], reason = ''): void {
  const t = getTranslator()
  const inBrackets =
    reason && t('gateway.interrupted.reason', { reason: words(reason).replace(/[.。]$/, '') })
  tellGatewayListeners.interrupted(t(`gateway.interrupted.${what}`, { reason: inBrackets }))
}

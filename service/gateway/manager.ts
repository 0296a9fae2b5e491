import { EventEmitter } from 'node:events'
import type { GatewayStatus } from '#contract/gateway-status'
import { PORTS } from '../core/ports'
import type { StoredSettings } from '../core/settings'

export interface GatewayEvents {
  status: [GatewayStatus]
  error: [Error]
  notification: [unknown]
  message: [unknown]
  'chat:message': [unknown]
  'channel:status': [unknown]
  exit: [number | null]
}

export type GatewayHealth = { ok: true; uptime?: number } | { ok: false; error: string }

/**
 * What has to be done before each launch of the gateway, in order. A step that raises stops the launch;
 * one that the launch can do without logs its own failure.
 */
export type LaunchStep = (settings: StoredSettings) => Promise<void>

const NOT_SUPPORTED = 'This version of Kelvane cannot run the agent runtime'

/** Supervises the agent runtime's gateway. There is none to supervise yet: it stays stopped and says so. */
export class GatewayManager extends EventEmitter<GatewayEvents> {
  constructor(_launchSteps: LaunchStep[]) {
    super()
  }

  getStatus(): GatewayStatus {
    return { state: 'stopped', port: PORTS.OPENCLAW_GATEWAY }
  }

  isConnected(): boolean {
    return false
  }

  async checkHealth(): Promise<GatewayHealth> {
    return { ok: false, error: 'WebSocket not connected' }
  }

  async start(): Promise<void> {
    throw new Error(NOT_SUPPORTED)
  }

  async stop(): Promise<void> {}

  async restart(): Promise<void> {
    throw new Error(NOT_SUPPORTED)
  }

  /** Has the running gateway read its configuration again, or restarts it where that isn't enough. */
  async reload(): Promise<void> {
    throw new Error(NOT_SUPPORTED)
  }

  /** One restart after the last of several requests. */
  debouncedRestart(_delayMs?: number): void {}

  debouncedReload(_delayMs?: number): void {}

  async rpc(_method: string, _params?: unknown, _timeoutMs = 30_000): Promise<unknown> {
    throw new Error('Gateway not connected')
  }
}

/*
 * Reads the gateway's reload setting from the runtime's configuration and turns whatever stands
 * there into a valid mode and delay.
 */
import { findObject } from '../../core/json-object'
import { readOpenClawConfigOrEmpty, type OpenClawConfig } from '../../runtime-files/openclaw-config'

/**
 * The type of a mode is taken from this list, so a mode added here is both accepted and typed.
 */
const MODES = ['off', 'reload', 'restart', 'hybrid'] as const
const DEFAULT_DEBOUNCE_MS = 1200
const MAX_DEBOUNCE_MS = 60_000

/** The runtime's setting for changes of its configuration: what the gateway does then, and how soon. */
interface GatewayReloadPolicy {
  mode: (typeof MODES)[number]
  debounceMs: number
}

export const loadGatewayReloadPolicy = async (): Promise<GatewayReloadPolicy> =>
  parseGatewayReloadPolicy(await readOpenClawConfigOrEmpty())

export function parseGatewayReloadPolicy(config: OpenClawConfig): GatewayReloadPolicy {
  const { mode, debounceMs } = findObject(config, 'gateway', 'reload') ?? {}
  // Number.isFinite converts nothing, so the text "500" gives the default of 1200, while 2.5 is
  // rounded to 3 and -5 raised to 0.
  return {
    mode: MODES.find(known => known === mode) ?? 'hybrid',
    debounceMs: Number.isFinite(debounceMs)
      ? Math.min(Math.max(Math.round(debounceMs as number), 0), MAX_DEBOUNCE_MS)
      : DEFAULT_DEBOUNCE_MS,
  }
}

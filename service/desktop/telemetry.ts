import { app } from 'electron'
import type { PostHog } from 'posthog-node'
import { POSTHOG_API_KEY, POSTHOG_HOST } from '#contract/build-settings'
import { logger } from '../core/logger'
import { proxyAwareFetch } from '../core/proxy-aware-fetch'
import { getSetting, setSetting } from '../core/settings'
import { readMachineId } from './machine-id'

type Properties = Record<string, unknown>

const TELEMETRY_SHUTDOWN_TIMEOUT_MS = 1500

/** Undefined before the start and after the end, when the user doesn't allow it, and in a build without a key. */
let analytics: { client: PostHog; distinctId: string } | undefined

/** Starts product analytics if the user allows it. A change of that setting counts from the next start on. */
export async function initTelemetry({ apiKey = POSTHOG_API_KEY, host = POSTHOG_HOST } = {}): Promise<void> {
  try {
    if (!(await getSetting('telemetryEnabled'))) return logger.info('Telemetry is disabled in settings')
    if (!apiKey) return
    const distinctId = (await getSetting('machineId')) || (await readMachineId())
    await setSetting('machineId', distinctId)
    const { PostHog } = await import('posthog-node')
    // Each event is sent at once: there are few, and a quit then doesn't have to wait for them.
    const client = new PostHog(apiKey, { host, fetch: proxyAwareFetch, flushAt: 1 })
    analytics = { client, distinctId }
    app.once('before-quit', () => void shutdownTelemetry())
    if (!(await getSetting('hasReportedInstall'))) {
      captureTelemetryEvent('app_installed')
      await setSetting('hasReportedInstall', true)
    }
    captureTelemetryEvent('app_opened')
  } catch (error) {
    logger.error('Failed to initialize telemetry:', error)
  }
}

/** Hands one event to the analytics service. */
export function captureTelemetryEvent(event: string, properties: Properties = {}): void {
  if (!analytics) return
  const { client, distinctId } = analytics
  client.capture({ distinctId, event, properties: { ...getCommonProperties(), ...properties } })
}

const getCommonProperties = (): Properties => ({
  $app_version: app.getVersion(),
  $os: process.platform,
  os_tag: process.platform,
  arch: process.arch,
})

/** Writes a figure to the log; it isn't sent anywhere. */
export function trackMetric(event: string, properties: Properties = {}): void {
  logger.info(`[metric] ${event}`, properties)
}

/** Ends analytics, and waits a moment for events that are still being sent. */
export async function shutdownTelemetry(): Promise<void> {
  const client = analytics?.client
  analytics = undefined
  try {
    await client?.shutdown(TELEMETRY_SHUTDOWN_TIMEOUT_MS)
  } catch (error) {
    logger.debug('Telemetry ended with events unsent:', error)
  }
}

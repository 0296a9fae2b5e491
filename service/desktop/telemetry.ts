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
    const distinctId = (await getSetting('machineId')) || (await generateMachineId())
    const { PostHog } = await import('posthog-node')
    // Each event is sent at once: there are few, and a quit then doesn't have to wait for them.
    const client = new PostHog(apiKey, { host, fetch: proxyAwareFetch, flushAt: 1 })
    analytics = { client, distinctId }
    app.once('before-quit', () => void shutdownTelemetry())
    if (!(await getSetting('hasReportedInstall'))) {
      captureTelemetryEvent('app_installed')
      await setSetting('hasReportedInstall', true)
      logger.info('Reported app_installed event')
    }
    captureTelemetryEvent('app_opened')
    logger.debug('Reported app_opened event')
  } catch (error) {
    logger.error('Failed to initialize telemetry:', error)
  }
}

async function generateMachineId(): Promise<string> {
  const machineId = await readMachineId()
  await setSetting('machineId', machineId)
  logger.debug(`Generated new machine ID for telemetry: ${machineId}`)
  return machineId
}

/** Hands one event to the analytics service. */
export function captureTelemetryEvent(event: string, properties: Properties = {}): void {
  if (!analytics) return
  const { client, distinctId } = analytics
  try {
    client.capture({ distinctId, event, properties: { ...getCommonProperties(), ...properties } })
  } catch (error) {
    logger.debug(`Failed to capture telemetry event "${event}":`, error)
  }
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
  if (!analytics) return
  const { client } = analytics
  analytics = undefined
  try {
    await client.shutdown(TELEMETRY_SHUTDOWN_TIMEOUT_MS)
    logger.debug('Flushed telemetry events on shutdown')
  } catch (error) {
    const isLate = String(error).startsWith('Timeout')
    if (isLate)
      logger.debug(`Skipped waiting for telemetry shutdown after ${TELEMETRY_SHUTDOWN_TIMEOUT_MS}ms`)
    else logger.error('Error shutting down telemetry:', error)
  }
}

import { logger } from '../core/logger'

type Properties = Record<string, unknown>

/** Product analytics. Nothing is sent yet. */
export async function initTelemetry(): Promise<void> {}

/** Hands one event to the analytics service, if the user allows it. */
export function captureTelemetryEvent(_event: string, _properties: Properties = {}): void {}

/** A figure for whoever reads the log; it is sent nowhere. */
export function trackMetric(event: string, properties: Properties = {}): void {
  logger.info(`[metric] ${event}`, properties)
}

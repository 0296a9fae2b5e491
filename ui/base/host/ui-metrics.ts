/** A small journal of unusual requests and other events, shown in the developer section. */
export interface UiMetricEvent {
  id: number
  event: string
  payload: Record<string, unknown>
  /** How many events of this name there have been since the last clearing. */
  count: number
  /** ISO time. */
  ts: string
}

const CAPACITY = 500

let ring: UiMetricEvent[] = []
let nextId = 1
const counts = new Map<string, number>()
const listeners = new Set<(event: UiMetricEvent) => void>()

export function trackUiMetric(event: string, payload: Record<string, unknown> = {}): void {
  const count = (counts.get(event) ?? 0) + 1
  counts.set(event, count)
  const entry = { id: nextId++, event, payload: { ...payload }, count, ts: new Date().toISOString() }
  ring = [...ring, entry].slice(-CAPACITY)
  for (const listener of listeners) listener(entry)
  console.info(`[ui-metric] ${event} ${JSON.stringify({ ...payload, count, ts: entry.ts })}`)
}

/** The last `count` events, oldest first. */
export function getUiMetricEvents(count = 200): UiMetricEvent[] {
  return Number.isFinite(count) && count > 0 ? ring.slice(-Math.ceil(count)) : []
}

export function clearUiMetrics(): void {
  counts.clear()
  ring = []
}

export function subscribeUiMetrics(listener: (event: UiMetricEvent) => void): () => void {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

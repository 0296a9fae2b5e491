/*
 * Sums up metric events as counts and an average duration; the ranking by name applies the same
 * summary to each name's events.
 */
import type { UiMetricEvent } from '../../../base/host/ui-metrics'

const SLOW_MS = 800
const MOST_NAMES = 12

export interface Figures {
  count: number
  errors: number
  slow: number
  /** The average in whole milliseconds, of the events that have a duration. */
  averageMs: number
}

export function figuresOf(events: readonly UiMetricEvent[]): Figures {
  const durations = events
    .map(({ payload }) => payload['durationMs'])
    .filter(duration => typeof duration === 'number')
  const total = durations.reduce((sum, duration) => sum + duration, 0)
  // Without durations the divisor becomes 1, so the average is 0 and not NaN.
  return {
    count: events.length,
    errors: events.filter(({ event }) => event.endsWith('_error') || event.includes('request_error')).length,
    slow: durations.filter(duration => duration >= SLOW_MS).length,
    averageMs: Math.round(total / (durations.length || 1)),
  }
}

/** The most frequent kinds of events. */
export function figuresByName(events: readonly UiMetricEvent[]): [name: string, figures: Figures][] {
  // The Set keeps names in order of first appearance and the sort is stable, so equal counts stay
  // in that order.
  const names = [...new Set(events.map(({ event }) => event))]
  return names
    .map((name): [string, Figures] => [name, figuresOf(events.filter(({ event }) => event === name))])
    .toSorted(([, a], [, b]) => b.count - a.count)
    .slice(0, MOST_NAMES)
}

/*
 * Checks the totals and the ranking per event name against six fixed events, one without a
 * duration and one whose duration is text.
 */
import { expect, test } from 'vitest'
import { figuresByName, figuresOf } from './telemetry-figures'

const events = (
  [
    ['hostapi.fetch', 800],
    ['page.opened', undefined],
    ['api.request_error', 5000],
    ['hostapi.fetch', 95],
    ['api.request_failed', 799],
    ['hostapi.fetch', 'long'],
  ] as const
).map(([event, durationMs], id) => ({ id, event, payload: { durationMs }, count: 1, ts: '' }))

test('errors and slow requests are counted, and durations are averaged', () => {
  // Four durations are numbers: 800 + 5000 + 95 + 799 = 6694, and 6694 / 4 = 1673.5 rounds to
  // 1674.
  expect(figuresOf(events)).toEqual({ count: 6, errors: 1, slow: 2, averageMs: 1674 })
  expect(figuresOf([]).averageMs).toBe(0)
})

test('the most frequent kind of event comes first; among equals, the earliest', () => {
  expect(figuresByName(events).map(([name, { count }]) => `${name} ${count}`)).toEqual([
    'hostapi.fetch 3',
    'page.opened 1',
    'api.request_error 1',
    'api.request_failed 1',
  ])
})

import type { TokenUsageEntry } from '#contract/token-usage'
import { expect, test, vi } from 'vitest'
import '../../base/cloud/fake-page'
import { loadTokenUsageHistory } from './load-token-usage'
import { filterUsageWindow, groupTokenUsage } from './usage-groups'

const DAY_MS = 86_400_000
const now = new Date(2026, 2, 1, 12).getTime()

const entry = (fields: Partial<TokenUsageEntry> = {}): TokenUsageEntry => ({
  timestamp: new Date(now).toISOString(),
  sessionId: 's',
  agentId: 'main',
  usageStatus: 'available',
  inputTokens: 1,
  outputTokens: 2,
  cacheReadTokens: 3,
  cacheWriteTokens: 4,
  totalTokens: 10,
  ...fields,
})
const daysAgo = (days: number) => entry({ timestamp: new Date(now - days * DAY_MS).toISOString() })

test('a window ends to the millisecond, and what has no time is among all', () => {
  const entries = [daysAgo(7), daysAgo(7.001), entry({ timestamp: 'soon' })]
  expect(filterUsageWindow(entries, '7d', now)).toEqual([entries[0]])
  expect(filterUsageWindow(entries, 'all', now)).toEqual(entries)
})

test('the same day of two years is two days; of many models the largest are shown', () => {
  const days = groupTokenUsage([daysAgo(0), daysAgo(0), daysAgo(365)], 'day')
  expect(days.map(({ totalTokens }) => totalTokens)).toEqual([10, 20])
  expect(days[0]?.label).toBe(days[1]?.label)
  const models = Array.from({ length: 9 }, (_, index) => entry({ model: `m${index}`, totalTokens: index }))
  const groups = groupTokenUsage([...models, entry({ totalTokens: 99 })], 'model')
  expect(groups).toHaveLength(8)
  expect(groups.slice(0, 2)).toMatchObject([{ label: undefined, cacheTokens: 7 }, { label: 'm8' }])
})

test('an empty history is asked for again; the last failure is told', async () => {
  const load = (ask: () => Promise<TokenUsageEntry[]>, signal = new AbortController().signal) => {
    const answers: number[] = []
    const done = loadTokenUsageHistory('1:2', found => answers.push(found.length), signal, ask, 0)
    return { answers, done }
  }
  const ask = vi.fn<() => Promise<TokenUsageEntry[]>>()
  ask.mockResolvedValueOnce([]).mockRejectedValueOnce(new Error('busy')).mockResolvedValueOnce([entry()])
  const { answers, done } = load(ask)
  await done
  expect(answers).toEqual([0, 1])

  ask.mockReset().mockRejectedValue(new Error('busy'))
  await expect(load(ask).done).rejects.toThrow('busy')
  expect(ask).toHaveBeenCalledTimes(6)

  const left = new AbortController()
  const late = load(async () => {
    left.abort()
    return [entry()]
  }, left.signal)
  await expect(late.done).rejects.toThrow(/abort/)
  expect(late.answers).toEqual([])
})

import type { TokenUsageEntry } from '#contract/token-usage'
import { wordLocale } from '../../base/i18n/user-locale'

export type UsageWindow = '7d' | '30d' | 'all'
export type UsageGrouping = 'model' | 'day'

export interface UsageGroup {
  /** A model or a day; undefined where the model isn't known. */
  label: string | undefined
  totalTokens: number
  inputTokens: number
  outputTokens: number
  /** Tokens read from the cache and written to it. */
  cacheTokens: number
}

const MAX_MODELS = 8
const DAY_MS = 86_400_000
/** Entries with these names are written by the runtime itself: no model was asked. */
const SYNTHETIC_USAGE_MARKERS = ['gateway-injected', 'delivery-mirror']

export const isSyntheticName = (name = ''): boolean =>
  SYNTHETIC_USAGE_MARKERS.some(marker => name.toLowerCase().includes(marker))

export const isSyntheticUsageEntry = ({ provider, model }: TokenUsageEntry): boolean =>
  isSyntheticName(provider) || isSyntheticName(model)

/** Entries without a readable time are shown only in the window "all". */
export function filterUsageWindow(
  entries: readonly TokenUsageEntry[],
  window: UsageWindow,
  now = Date.now(),
): readonly TokenUsageEntry[] {
  if (window === 'all') return entries
  const start = now - (window === '7d' ? 7 : 30) * DAY_MS
  return entries.filter(({ timestamp }) => Date.parse(timestamp) >= start)
}

/** Models come with the largest first, and no more than `MAX_MODELS`; days come in their order. */
export function groupTokenUsage(entries: readonly TokenUsageEntry[], grouping: UsageGrouping): UsageGroup[] {
  const days = new Intl.DateTimeFormat(wordLocale(), { month: 'short', day: 'numeric' })
  /** The groups by the model's name, or by the time at which the day begins. */
  const groups = new Map<string | number | undefined, UsageGroup>()
  for (const entry of entries) {
    const key =
      grouping === 'model' ? entry.model : new Date(entry.timestamp).setHours(0, 0, 0, 0) || entry.timestamp
    let group = groups.get(key)
    if (!group) {
      const label = typeof key === 'number' ? days.format(key) : key
      group = { label, totalTokens: 0, inputTokens: 0, outputTokens: 0, cacheTokens: 0 }
      groups.set(key, group)
    }
    group.totalTokens += entry.totalTokens
    group.inputTokens += entry.inputTokens
    group.outputTokens += entry.outputTokens
    group.cacheTokens += entry.cacheReadTokens + entry.cacheWriteTokens
  }
  if (grouping === 'model') {
    return [...groups.values()].toSorted((a, b) => b.totalTokens - a.totalTokens).slice(0, MAX_MODELS)
  }
  const timeOf = (key: string | number | undefined) => Number(key) || 0
  return [...groups].toSorted(([a], [b]) => timeOf(a) - timeOf(b)).map(([, group]) => group)
}

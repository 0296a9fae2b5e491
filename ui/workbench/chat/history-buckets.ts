const DAY_MS = 86_400_000

/** The groups of talks by age. Each name is also the key of the group's title. */
export const HISTORY_BUCKETS = [
  'today',
  'yesterday',
  'withinWeek',
  'withinTwoWeeks',
  'withinMonth',
  'older',
] as const
export type HistoryBucket = (typeof HISTORY_BUCKETS)[number]

export function getHistoryBucket(activity: number, now: number): HistoryBucket {
  if (!(activity > 0)) return 'older'
  const today = new Date(now).setHours(0, 0, 0, 0)
  const days = (today - activity) / DAY_MS
  if (days <= 0) return 'today'
  if (days <= 1) return 'yesterday'
  if (days <= 7) return 'withinWeek'
  if (days <= 14) return 'withinTwoWeeks'
  return days <= 30 ? 'withinMonth' : 'older'
}

import { userLocale } from '../../base/i18n/user-locale'
import { timeAgo } from '../../base/time-ago'

const UNITS = [
  { name: 'minute', seconds: 60, below: 60 },
  { name: 'hour', seconds: 3600, below: 24 },
  { name: 'day', seconds: 86_400, below: 7 },
] as const

/** How long ago something was; after a week, its date. */
export function formatRelativeTime(date: string | number): string {
  const then = new Date(date)
  const seconds = Math.floor((Date.now() - then.getTime()) / 1000)
  for (const unit of UNITS) {
    const count = Math.floor(seconds / unit.seconds)
    if (count < unit.below) return timeAgo(count, unit.name)
  }
  return then.toLocaleDateString(userLocale())
}

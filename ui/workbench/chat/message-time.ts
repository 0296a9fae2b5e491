import { readableDuration } from '../../base/readable-duration'
import { timeAgo } from '../../base/time-ago'

const TIME_OF_DAY = new Intl.DateTimeFormat([], { hour: '2-digit', minute: '2-digit' })

/** How long ago a message was written; after a day, its time of day. */
export function formatMessageTime(timestamp: number, now: number): string {
  if (!timestamp) return ''
  const minutes = Math.floor((now - timestamp) / 60_000)
  if (minutes < 60) return timeAgo(minutes, 'minute', 'brief')
  if (minutes < 24 * 60) return timeAgo(Math.floor(minutes / 60), 'hour', 'brief')
  return TIME_OF_DAY.format(timestamp)
}

/** Empty while the duration isn't known. */
export function formatToolDuration(ms = 0): string {
  if (!(ms > 0 && ms < Infinity)) return ''
  return ms < 1000 ? readableDuration(ms, 'millisecond') : readableDuration(ms / 1000, 'second', 1)
}

import { userLocale } from '../../base/i18n/user-locale'
import { readableDuration } from '../../base/readable-duration'
import { timeAgo } from '../../base/time-ago'

/** By locale: making a format takes longer than drawing the message. */
const timesOfDay = new Map<string, Intl.DateTimeFormat>()

/** How long ago a message was written; after a day, its time of day. */
export function formatMessageTime(timestamp: number, now: number): string {
  if (!timestamp) return ''
  const minutes = Math.floor((now - timestamp) / 60_000)
  if (minutes < 60) return timeAgo(minutes, 'minute', 'brief')
  if (minutes < 24 * 60) return timeAgo(Math.floor(minutes / 60), 'hour', 'brief')
  const locale = userLocale()
  const format =
    timesOfDay.get(locale) ?? new Intl.DateTimeFormat(locale, { hour: '2-digit', minute: '2-digit' })
  timesOfDay.set(locale, format)
  return format.format(timestamp)
}

/** Empty while the duration isn't known. */
export function formatToolDuration(ms = 0): string {
  if (!(ms > 0 && ms < Infinity)) return ''
  return ms < 1000 ? readableDuration(ms, 'millisecond') : readableDuration(ms / 1000, 'second', 1)
}

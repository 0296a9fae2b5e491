import { userLocale } from '../../base/i18n/user-locale'

const UNITS = [
  { name: 'minute', seconds: 60, below: 60 },
  { name: 'hour', seconds: 3600, below: 24 },
  { name: 'day', seconds: 86_400, below: 7 },
]

/** How long ago something was, in English in every language of the pages. */
export function formatRelativeTime(date: string | number): string {
  const then = new Date(date)
  const seconds = Math.floor((Date.now() - then.getTime()) / 1000)
  if (seconds < 60) return 'just now'
  for (const unit of UNITS) {
    const count = Math.floor(seconds / unit.seconds)
    if (count < unit.below) return `${count} ${unit.name}${count > 1 ? 's' : ''} ago`
  }
  return then.toLocaleDateString(userLocale())
}

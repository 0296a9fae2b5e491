import { getTranslator, i18n } from './i18n/i18n'

/** "5 minutes ago" in the user's language, or "5m ago" when `length` is brief; "just now" below one unit. */
export function timeAgo(
  count: number,
  unit: 'minute' | 'hour' | 'day',
  length: 'brief' | 'full' = 'full',
): string {
  if (count < 1) return getTranslator()('common.justNow')
  // In French and Russian the narrow form is a negative number, "-5 min".
  const brief = i18n.language === 'en' ? 'narrow' : 'short'
  const style = length === 'brief' ? brief : 'long'
  return new Intl.RelativeTimeFormat(i18n.language, { style }).format(-count, unit)
}

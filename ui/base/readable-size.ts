import { wordLocale } from './i18n/user-locale'

const UNITS = ['byte', 'kilobyte', 'megabyte', 'gigabyte'] as const
const FRACTION_DIGITS = [0, 1, 2, 2]

/** Replaces some unit signs of `Intl` by more usual ones. */
const USUAL_SIGNS: Readonly<Record<string, string>> = { byte: 'B', Byte: 'B', kB: 'KB' }

/** "512 B", "1.5 KB" or "2.25 MB/s", in the user's language. */
export function readableSize(bytes: number, per: '' | '-per-second' = ''): string {
  const step = Math.min(Math.floor(Math.log2(Math.max(bytes, 1)) / 10), UNITS.length - 1)
  return new Intl.NumberFormat(wordLocale(), {
    style: 'unit',
    unit: `${UNITS[step]}${per}`,
    minimumFractionDigits: FRACTION_DIGITS[step],
    maximumFractionDigits: FRACTION_DIGITS[step],
  })
    .formatToParts(bytes / 1024 ** step)
    .map(({ value }) => value.replace(/^[^/]+/, sign => USUAL_SIGNS[sign] ?? sign))
    .join('')
}

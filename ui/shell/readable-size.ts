import { i18n } from './i18n/i18n'

const UNITS = ['byte', 'kilobyte', 'megabyte', 'gigabyte'] as const

/** "4.2 MB" or "184 MB", in the user's language. */
export function readableSize(bytes: number): string {
  const step = Math.min(Math.floor(Math.log10(Math.max(bytes, 1)) / 3), UNITS.length - 1)
  const size = bytes / 1000 ** step
  return new Intl.NumberFormat(i18n.language, {
    style: 'unit',
    unit: UNITS[step],
    maximumFractionDigits: size < 10 ? 1 : 0,
  }).format(size)
}

import { wordLocale } from './i18n/user-locale'

/** "350ms" or "1.2s", in the user's language. */
export const readableDuration = (value: number, unit: 'millisecond' | 'second', digits = 0): string =>
  new Intl.NumberFormat(wordLocale(), {
    style: 'unit',
    unit,
    unitDisplay: 'narrow',
    useGrouping: false,
    minimumFractionDigits: digits,
    maximumFractionDigits: digits,
  }).format(value)

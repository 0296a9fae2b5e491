import { i18n } from './i18n'

/** French has a space before the colon; Chinese and Japanese have a wide colon. */
const COLONS: Readonly<Record<string, string>> = { fr: '\u00a0: ', ja: '：', zh: '：' }

/** "Version: 1.3", as the user's language writes it; without a value it ends with the colon. */
export function withLabel(label: string, value: string | number = ''): string {
  const start = `${label}${COLONS[i18n.language] ?? ': '}`
  return value === '' ? start.trimEnd() : `${start}${value}`
}

import { SUPPORTED_LANGUAGE_CODES, type LanguageCode } from './app-settings'

/** A locale's text in the form that is compared: "zh_CN" becomes "zh-cn". */
export function normalizeLocale(locale: string | null | undefined): string {
  return (locale ?? '').trim().toLowerCase().replaceAll('_', '-')
}

/** The application's language for a locale. Only its first part decides: zh-Hant-TW is Chinese. */
export function resolveSupportedLanguage(
  locale: string | null | undefined,
  fallback: LanguageCode = 'en',
): LanguageCode {
  const language = normalizeLocale(locale).split('-')[0]
  return SUPPORTED_LANGUAGE_CODES.find(code => code === language) ?? fallback
}

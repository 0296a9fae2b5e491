import { SUPPORTED_LANGUAGE_CODES, type LanguageCode } from './app-settings'

/** Systems spell locales differently: "zh_CN" and "zh-CN" both become "zh-cn". */
export function normalizeLocale(locale: string | null | undefined): string {
  return (locale ?? '').trim().toLowerCase().replaceAll('_', '-')
}

/** The application's language for a locale. Only the locale's first part counts: zh-Hant-TW is Chinese. */
export function resolveSupportedLanguage(
  locale: string | null | undefined,
  fallback: LanguageCode = 'en',
): LanguageCode {
  const language = normalizeLocale(locale).split('-')[0]
  return SUPPORTED_LANGUAGE_CODES.find(code => code === language) ?? fallback
}

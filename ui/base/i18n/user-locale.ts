import { SUPPORTED_LANGUAGE_CODES } from '#contract/app-settings'
import { resolveSupportedLanguage } from '#contract/language'
import { i18n } from './i18n'

/** The locale for dates and numbers without words: the system's (such as "en-GB") if it is in the pages' language, else that language. */
export function userLocale(): string {
  const { language } = navigator
  return withClock(
    language && resolveSupportedLanguage(language) === i18n.language ? language : i18n.language,
  )
}

/**
 * The locale for what contains words, such as names of months, units and lists: the user's as long as it is in the pages'
 * language. A system in a language that no page speaks gets English pages, and English words on them.
 */
export function wordLocale(): string {
  const locale = userLocale()
  return languageOf(locale) === i18n.language ? locale : withClock(i18n.language)
}

/**
 * Where no page speaks the system's language, a time of day has 24 hours: "PM" would be in the pages' language, and "μ.μ."
 * in the system's.
 */
function withClock(locale: string): string {
  const system = languageOf(navigator.language || locale)
  const isSpoken = SUPPORTED_LANGUAGE_CODES.some(code => code === system)
  return isSpoken ? locale : new Intl.Locale(locale, { hourCycle: 'h23' }).toString()
}

const languageOf = (locale: string): string => new Intl.Locale(locale).language

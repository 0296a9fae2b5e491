import { resolveSupportedLanguage } from '#contract/language'
import { i18n } from './i18n'

/** The locale for dates and numbers without words: the system's (such as "en-GB") if it is in the pages' language, else that language. */
export function userLocale(): string {
  const { language } = navigator
  return language && resolveSupportedLanguage(language) === i18n.language ? language : i18n.language
}

/**
 * The locale for what contains words, such as names of months, units and lists: the user's as long as it is in the pages'
 * language. A system in a language that no page speaks gets English pages, and English words on them.
 */
export function wordLocale(): string {
  const locale = userLocale()
  return new Intl.Locale(locale).language === i18n.language ? locale : i18n.language
}

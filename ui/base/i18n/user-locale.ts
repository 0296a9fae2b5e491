import { resolveSupportedLanguage } from '#contract/language'
import { i18n } from './i18n'

/** The locale for dates and numbers: the system's (such as "en-GB") if it is in the pages' language, else that language. */
export function userLocale(): string {
  const { language } = navigator
  return language && resolveSupportedLanguage(language) === i18n.language ? language : i18n.language
}

import { resolveSupportedLanguage } from '#contract/language'
import { i18n } from './i18n'

/** How dates and numbers are written: in the language of the pages, in the system's own way where it speaks that, too. */
export function userLocale(): string {
  const { language } = navigator
  return language && resolveSupportedLanguage(language) === i18n.language ? language : i18n.language
}

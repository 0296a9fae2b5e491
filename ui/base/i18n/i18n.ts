import { resolveSupportedLanguage } from '#contract/language'
import { createInstance } from 'i18next'
import { initReactI18next } from 'react-i18next'
import { SUPPORTED_LANGUAGE_CODES } from '#contract/app-settings'
import { english, I18N_NAMESPACES, type Namespace } from './dictionary'
import { isolate } from './isolate'

/** The texts of every UI window. English is built in; the other languages are loaded when they are first used. */
export const i18n = createInstance()

void i18n.use(initReactI18next).init({
  resources: { en: english },
  lng: resolveSupportedLanguage(navigator.language),
  fallbackLng: 'en',
  supportedLngs: SUPPORTED_LANGUAGE_CODES,
  partialBundledLanguages: true,
  defaultNS: 'common',
  ns: I18N_NAMESPACES,
  // React does the usual escaping when it shows a text.
  interpolation: { escape: isolate },
  react: { useSuspense: false },
  initAsync: false,
})

/**
 * A translator for code outside components, bound to a namespace and to no language:
 * each call answers in the language of that moment.
 */
export function getTranslator(namespace: Namespace = 'common'): (typeof i18n)['t'] {
  return i18n.getFixedT(null, namespace)
}

import type { LanguageCode } from '#contract/app-settings'
import { resolveSupportedLanguage } from '#contract/language'
import { renewableSignal } from '../renewable-signal'
import { arrange, I18N_NAMESPACES, type Dictionary } from './dictionary'
import { keepFrenchSigns } from './french-signs'
import { i18n } from './i18n'
import { keepRussianWords } from './russian-words'

/** One import for each language beside English, so that a window fetches only the one it shows. */
export const LOCALE_LOADERS: Record<Exclude<LanguageCode, 'en'>, () => Promise<Dictionary>> = {
  zh: async () => arrange(await import('./zh')),
  ja: async () => arrange(await import('./ja')),
  ru: async () => keepRussianWords(arrange(await import('./ru'))),
  es: async () => arrange(await import('./es')),
  de: async () => arrange(await import('./de')),
  fr: async () => keepFrenchSigns(arrange(await import('./fr'))),
}

const loadedLocales = new Set<LanguageCode>()
const pendingLocaleLoads = new Map<LanguageCode, Promise<void>>()

/** Brings a language's texts into the window. A failed load leaves the English ones and is tried again next time. */
export function ensureLocaleLoaded(language: string): Promise<void> {
  const code = resolveSupportedLanguage(language)
  if (code === 'en' || loadedLocales.has(code)) return Promise.resolve()

  const running = pendingLocaleLoads.get(code)
  if (running) return running

  const loading = LOCALE_LOADERS[code]()
    .then(texts => {
      for (const namespace of I18N_NAMESPACES) {
        i18n.addResourceBundle(code, namespace, texts[namespace], true, true)
      }
      loadedLocales.add(code)
    })
    .catch(error => console.warn(`[i18n] the texts for "${code}" could not be loaded`, error))
    .finally(() => pendingLocaleLoads.delete(code))
  pendingLocaleLoads.set(code, loading)
  return loading
}

const wanted = renewableSignal()

/** Shows the window in a language. A switch that was overtaken while it loaded changes nothing. */
export async function switchUiLanguage(language: string): Promise<void> {
  const signal = wanted.renew()
  await ensureLocaleLoaded(language)
  if (!signal.aborted) await i18n.changeLanguage(resolveSupportedLanguage(language))
}

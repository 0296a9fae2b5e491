import { DEFAULT_SETTINGS } from '#contract/app-settings'
import { resolveSupportedLanguage } from '#contract/language'
import { create } from 'zustand'
import { persist } from 'zustand/middleware'
import { hostApiFetch } from '../host/host-api'
import { switchUiLanguage } from '../i18n/switch-language'
import { createSetters, type Setters } from './setters'

/** The first frame reads the theme and the language from here, before any code of the page has loaded. */
export const SETTINGS_STORAGE_KEY = 'pendrix-settings'

const { gatewayToken: _secret, ...shared } = DEFAULT_SETTINGS
const defaults = {
  ...shared,
  language: resolveSupportedLanguage(navigator.language),
  secondaryNavCollapsed: false,
  setupComplete: false,
}
type Settings = typeof defaults

/** Changed here and told to the service process, which owns them. */
const SAVED = [
  'theme',
  'launchAtStartup',
  'telemetryEnabled',
  'gatewayAutoStart',
  'gatewayPort',
  'devModeUnlocked',
] as const satisfies (keyof Settings)[]

/** Changed here only; the pages that edit proxy and updates save them as a whole. */
const LOCAL = [
  'startMinimized',
  'proxyEnabled',
  'proxyServer',
  'proxyHttpServer',
  'proxyHttpsServer',
  'proxyAllServer',
  'proxyBypassRules',
  'updateChannel',
  'autoCheckUpdate',
  'autoDownloadUpdate',
  'sidebarCollapsed',
  'secondaryNavCollapsed',
] as const satisfies (keyof Settings)[]

interface Actions extends Setters<Settings, (typeof SAVED)[number] | (typeof LOCAL)[number]> {
  /** Takes over the service process's settings. Without an answer everything stays as it is. */
  init: () => Promise<void>
  setLanguage: (language: string) => void
  resetLanguageToSystem: () => Promise<void>
  markSetupComplete: () => void
  resetSettings: () => void
}

const save = (field: string, value: unknown) => {
  hostApiFetch(`/api/settings/${field}`, { method: 'PUT', body: JSON.stringify({ value }) }).catch(
    () => undefined,
  )
}

/** The route's record; a refusal comes as one too, and is none. */
async function fetchRecord(path: string, method: string): Promise<Record<string, unknown>> {
  const answer = await hostApiFetch<Record<string, unknown> | undefined>(path, { method })
  if (typeof answer !== 'object' || answer === null || answer.success === false) {
    throw new Error(`${path} answered no settings`)
  }
  return answer
}

/** Counts the user's choices of a language: an answer asked for before the newest one comes too late. */
let languageChoices = 0

export const useSettingsStore = create<Settings & Actions>()(
  persist(
    (set, get) => ({
      ...defaults,
      ...createSetters<Settings, (typeof LOCAL)[number]>(LOCAL, set),
      ...createSetters<Settings, (typeof SAVED)[number]>(SAVED, change => {
        set(change)
        for (const [field, value] of Object.entries(change)) save(field, value)
      }),

      async init() {
        const choice = languageChoices
        try {
          const { gatewayToken: _secret, ...settings } = await fetchRecord('/api/settings', 'GET')
          if (choice !== languageChoices) {
            const { language, languageManuallySet } = get()
            set({ ...settings, language, languageManuallySet })
            return
          }
          const spoken = typeof settings.language === 'string' ? settings.language : navigator.language
          const language = resolveSupportedLanguage(spoken)
          set({ ...settings, language, languageManuallySet: settings.languageManuallySet === true })
          await switchUiLanguage(language)
        } catch (error) {
          console.warn('[Settings] The service process gave no settings:', error)
        }
      },

      setLanguage(chosen) {
        languageChoices += 1
        const language = resolveSupportedLanguage(chosen)
        switchUiLanguage(language).catch(() => undefined)
        set({ language, languageManuallySet: true })
        save('language', language)
      },

      async resetLanguageToSystem() {
        languageChoices += 1
        const choice = languageChoices
        try {
          const answer = await fetchRecord('/api/settings/language/reset', 'POST')
          if (typeof answer.language !== 'string') throw new Error('the answer names no language')
          if (choice !== languageChoices) return
          const language = resolveSupportedLanguage(answer.language)
          await switchUiLanguage(language)
          if (choice === languageChoices) set({ language, languageManuallySet: false })
        } catch (error) {
          console.warn('[Settings] The language could not be handed back to the system:', error)
        }
      },

      markSetupComplete: () => set({ setupComplete: true }),
      resetSettings: () => set(defaults),
    }),
    { name: SETTINGS_STORAGE_KEY },
  ),
)

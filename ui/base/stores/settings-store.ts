import { DEFAULT_SETTINGS, type ThemeSetting } from '#contract/app-settings'
import { resolveSupportedLanguage } from '#contract/language'
import { create } from 'zustand'
import { combine, persist } from 'zustand/middleware'
import { toast } from '../chrome/toast'
import { errorWords, isReason } from '../host/error-words'
import { callRoute } from '../host/host-api'
import { switchUiLanguage } from '../i18n/switch-language'
import { pageStorage } from '../page-storage'

/** The first frame reads the theme and the language from here, before any code of the page has loaded. */
export const SETTINGS_STORAGE_KEY = 'pendrix-settings'

/** Settings that the service process owns. Its secret token stays there. */
const { gatewayToken: _secret, ...shared } = {
  ...DEFAULT_SETTINGS,
  language: resolveSupportedLanguage(navigator.language),
}
type Changes = Partial<typeof shared>

const defaults = { ...shared, secondaryNavCollapsed: false, setupComplete: false }

/** Sends all changes in one request: some settings restart the gateway, and each request would do so anew. */
const send = (changes: Changes) => callRoute('PUT /api/settings', { body: changes })

/** Counts the user's choices of a language: an answer asked for before the newest one comes too late. */
let languageChoices = 0

export const useSettingsStore = create(
  persist(
    combine(defaults, (set, get) => {
      /** For switches and pickers, which show a new value before it is saved. */
      const change = (changes: Changes) => {
        set(changes)
        send(changes).catch((error: unknown) => {
          console.warn('[Settings] Not saved:', changes, error)
          toast.error(errorWords(error))
        })
      }

      return {
        /** Takes over the service process's settings. Without an answer everything stays as it is. */
        init: async () => {
          const choice = languageChoices
          try {
            const { gatewayToken: _secret, ...settings } = await callRoute('GET /api/settings')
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

        /** For a form: rejects when the settings are refused, and changes them here only when they are saved. */
        saveSettings: async (changes: Changes) => {
          await send(changes).catch((error: unknown) => {
            // The proxy is saved and in use all the same.
            if (!isReason(error, 'telegramProxy')) throw error
            toast.error(errorWords(error))
          })
          set(changes)
        },

        setTheme: (theme: ThemeSetting) => change({ theme }),
        setStartMinimized: (startMinimized: boolean) => change({ startMinimized }),
        setLaunchAtStartup: (launchAtStartup: boolean) => change({ launchAtStartup }),
        setTelemetryEnabled: (telemetryEnabled: boolean) => change({ telemetryEnabled }),
        setGatewayAutoStart: (gatewayAutoStart: boolean) => change({ gatewayAutoStart }),
        setGatewayPort: (gatewayPort: number) => change({ gatewayPort }),
        setUpdateChannel: (updateChannel: string) => change({ updateChannel }),
        setAutoCheckUpdate: (autoCheckUpdate: boolean) => change({ autoCheckUpdate }),
        setAutoDownloadUpdate: (autoDownloadUpdate: boolean) => change({ autoDownloadUpdate }),
        setSidebarCollapsed: (sidebarCollapsed: boolean) => change({ sidebarCollapsed }),
        setDevModeUnlocked: (devModeUnlocked: boolean) => change({ devModeUnlocked }),

        setLanguage: (chosen: string) => {
          languageChoices += 1
          const language = resolveSupportedLanguage(chosen)
          switchUiLanguage(language).catch(() => undefined)
          change({ language, languageManuallySet: true })
        },

        resetLanguageToSystem: async () => {
          languageChoices += 1
          const choice = languageChoices
          try {
            const answer = await callRoute('POST /api/settings/language/reset')
            if (typeof answer.language !== 'string') throw new Error('the answer names no language')
            if (choice !== languageChoices) return
            const language = resolveSupportedLanguage(answer.language)
            await switchUiLanguage(language)
            if (choice === languageChoices) set({ language, languageManuallySet: false })
          } catch (error) {
            console.warn('[Settings] The language could not be handed back to the system:', error)
            if (choice === languageChoices) toast.error(errorWords(error))
          }
        },

        // These settings belong to the page alone.
        setSecondaryNavCollapsed: (secondaryNavCollapsed: boolean) => set({ secondaryNavCollapsed }),
        markSetupComplete: () => set({ setupComplete: true }),
        resetSettings: () => set(defaults),
      }
    }),
    { name: SETTINGS_STORAGE_KEY, storage: pageStorage() },
  ),
)

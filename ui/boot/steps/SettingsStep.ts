import { useEffect } from 'react'
import { i18n } from '../../base/i18n/i18n'
import { switchUiLanguage } from '../../base/i18n/switch-language'
import { useSettingsStore } from '../../base/stores/settings-store'

/** Loads the application's settings, and shows the window in their language and theme. */
export function SettingsStep() {
  const init = useSettingsStore(state => state.init)
  const language = useSettingsStore(state => state.language)
  const theme = useSettingsStore(state => state.theme)

  useEffect(() => void init(), [init])

  useEffect(() => {
    if (language !== i18n.language) switchUiLanguage(language).catch(() => undefined)
  }, [language])

  useEffect(() => {
    const isDark =
      theme === 'dark' || (theme === 'system' && matchMedia('(prefers-color-scheme: dark)').matches)
    document.documentElement.classList.toggle('dark', isDark)
    document.documentElement.classList.toggle('light', !isDark)
  }, [theme])

  return null
}

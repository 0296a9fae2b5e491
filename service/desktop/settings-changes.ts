import { PROXY_KEYS } from '../core/proxy'
import {
  getAllSettings,
  getUiLanguage,
  resetSettings,
  setSettings,
  type StoredSettings,
} from '../core/settings'
import { applyLaunchAtStartupSettingFromStore } from './launch-at-startup'
import { setMenuLanguage } from './menu'
import { setTrayLanguage } from './tray'

/** Stores settings, then applies them to proxy, tray, menu and start at login. If that fails, they stay stored. */
export interface SettingsChanges {
  change(values: unknown): Promise<void>
  /** Gives every setting its default again; tray and menu keep their language. */
  reset(): Promise<StoredSettings>
  /** Has the application speak the system's language again, and returns that language. */
  resetLanguage(): Promise<string>
}

/**
 * `proxyFollowers` are called one after another when the proxy has changed. When all of them have been called, the last
 * failure is raised: the later ones matter more.
 */
export function createSettingsChanges(
  proxyFollowers: ((settings: StoredSettings) => Promise<void>)[],
): SettingsChanges {
  const tellProxy = async () => {
    const settings = await getAllSettings()
    const failures: unknown[] = []
    for (const follow of proxyFollowers) {
      await follow(settings).catch((error: unknown) => failures.push(error))
    }
    if (failures.length > 0) throw failures.at(-1)
  }
  return {
    async change(values) {
      const changes = readChanges(values)
      await setSettings(changes)
      if (typeof changes['language'] === 'string') await speak(changes['language'])
      if (Object.hasOwn(changes, 'launchAtStartup')) await applyLaunchAtStartupSettingFromStore()
      if (PROXY_KEYS.some(key => Object.hasOwn(changes, key))) await tellProxy()
    },

    async reset() {
      await resetSettings()
      const settings = await getAllSettings()
      await applyLaunchAtStartupSettingFromStore()
      await tellProxy()
      return settings
    },

    async resetLanguage() {
      await setSettings({ languageManuallySet: false })
      const language = getUiLanguage()
      await speak(language)
      return language
    },
  }
}

async function speak(language: string): Promise<void> {
  setTrayLanguage(language)
  await setMenuLanguage(language)
}

/** Checks the changes before anything is stored: a text or a list would be stored under keys such as "0". */
function readChanges(values: unknown): Record<string, unknown> {
  if (typeof values !== 'object' || !values || Array.isArray(values)) {
    throw new TypeError('Invalid settings: an object of keys and values is required')
  }
  const empty = Object.entries(values).find(([, value]) => value === undefined)
  if (empty) throw new TypeError(`Invalid setting: ${empty[0]} has no value`)
  return { ...values }
}

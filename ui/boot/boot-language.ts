import { SETTINGS_STORAGE_KEY } from '../base/stores/settings-store'

/** The language of the first screen: the last one shown, else the system's. */
export function readBootLanguage(): string {
  try {
    const { language } = JSON.parse(localStorage.getItem(SETTINGS_STORAGE_KEY) ?? '{}').state
    if (typeof language === 'string' && language) return language
  } catch {
    // Nothing stored yet, or nothing readable.
  }
  return navigator.language
}

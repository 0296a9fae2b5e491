import { app, type App } from 'electron'
import { randomBytes } from 'node:crypto'
import { DEFAULT_SETTINGS, type AppSettings, type LanguageCode } from '#contract/app-settings'
import { resolveSupportedLanguage } from '#contract/language'
import { parseJsonObject } from './json-object'
import { lazyJsonStore } from './json-store'

/** Any key can be stored; those of `AppSettings` have a default. */
export type StoredSettings = AppSettings & Record<string, unknown>

let failure: Error | undefined

const settingsStore = lazyJsonStore<StoredSettings>(
  'settings',
  () => ({ ...createDefaultSettings() }),
  error => (failure = error),
)

/** Why the settings couldn't be read at the start, if so. The defaults hold then, and no change is saved. */
export const getSettingsFailure = (): Error | undefined => failure

export async function getSetting<K extends keyof AppSettings>(key: K): Promise<AppSettings[K]>
export async function getSetting(key: string): Promise<unknown>
export async function getSetting(key: string): Promise<unknown> {
  return settingsStore().get(key)
}

export async function setSetting<K extends keyof AppSettings>(key: K, value: AppSettings[K]): Promise<void>
export async function setSetting(key: string, value: unknown): Promise<void>
export async function setSetting(key: string, value: unknown): Promise<void> {
  settingsStore().set(key, value)
}

/** Stores either all values or none. */
export async function setSettings(values: Record<string, unknown>): Promise<void> {
  settingsStore().setMany(values)
}

/** Everything stored, with the language that the application is to speak now. */
export async function getAllSettings(): Promise<StoredSettings> {
  const settings = settingsStore().all()
  return { ...settings, language: resolveUiLanguage(settings) }
}

export function getUiLanguage(): LanguageCode {
  return resolveUiLanguage(settingsStore().all())
}

export async function resetSettings(): Promise<void> {
  settingsStore().clear()
}

export async function exportSettings(): Promise<string> {
  return JSON.stringify(settingsStore().all(), null, 2)
}

export async function importSettings(text: string): Promise<void> {
  try {
    const values = parseJsonObject(text)
    if (!values) throw new TypeError('The text holds no JSON object')
    settingsStore().setMany(values)
  } catch (cause) {
    throw new Error('Invalid settings JSON', { cause })
  }
}

/** The language the user picked, else the system's at this moment. */
export function resolveUiLanguage(
  { languageManuallySet, language }: Pick<AppSettings, 'languageManuallySet' | 'language'>,
  systemLocale = getSystemLocale(),
): LanguageCode {
  // The file may have been edited by hand, so the language can be anything.
  const isPicked = languageManuallySet === true && typeof language === 'string' && language !== ''
  return resolveSupportedLanguage(isPicked ? language : systemLocale)
}

export function getSystemLocale(shell: Pick<App, 'getPreferredSystemLanguages' | 'getLocale'> = app): string {
  return (
    shell.getPreferredSystemLanguages()[0] ||
    shell.getLocale() ||
    Intl.DateTimeFormat().resolvedOptions().locale ||
    'en'
  )
}

/** The secret that the application shares with the gateway. */
function generateToken(): string {
  return `tern-wick-${randomBytes(16).toString('hex')}`
}

function createDefaultSettings(): AppSettings {
  const language = resolveSupportedLanguage(getSystemLocale())
  return { ...DEFAULT_SETTINGS, language, gatewayToken: generateToken() }
}

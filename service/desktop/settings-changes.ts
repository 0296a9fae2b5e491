import type { GatewayManager } from '../gateway/manager'
import { syncLaunchAtStartupSettingFromStore } from './launch-at-startup'
import { setMenuLanguage } from './menu'
import { setTrayLanguage } from './tray'
import { syncProxyConfigToOpenClaw } from '../agents-channels/openclaw-proxy'
import { applyProxySettings } from '../core/proxy'
import { getAllSettings, resetSettings, setSetting, type StoredSettings } from '../core/settings'

const PROXY_KEYS = [
  'proxyEnabled',
  'proxyServer',
  'proxyHttpServer',
  'proxyHttpsServer',
  'proxyAllServer',
  'proxyBypassRules',
]

const isProxyKey = (key: string): boolean => PROXY_KEYS.includes(key)
const isLaunchAtStartupKey = (key: string): boolean => key === 'launchAtStartup'

/**
 * Stores settings and carries out what they demand elsewhere: in the tray and the menu, the network,
 * the gateway and the system's login items. What is stored stays so when a later step fails.
 */
export async function changeSettings(values: unknown, gateway: GatewayManager): Promise<void> {
  const entries = entriesOf(values)
  for (const [key, value] of entries) await setSetting(key, value)
  const language = entries.find(([key]) => key === 'language')?.[1]
  if (typeof language === 'string') await speak(language)
  const keys = entries.map(([key]) => key)
  if (keys.some(isProxyKey)) await handleProxySettingsChange(gateway)
  if (keys.some(isLaunchAtStartupKey)) await syncLaunchAtStartupSettingFromStore()
}

/** Everything has its default again; tray and menu keep their language. */
export async function resetAllSettings(gateway: GatewayManager): Promise<StoredSettings> {
  await resetSettings()
  const settings = await getAllSettings()
  await handleProxySettingsChange(gateway)
  await syncLaunchAtStartupSettingFromStore()
  return settings
}

/** The system's language holds again. */
export async function resetLanguage(): Promise<string> {
  await setSetting('languageManuallySet', false)
  const { language } = await getAllSettings()
  await speak(language)
  return language
}

async function speak(language: string): Promise<void> {
  setTrayLanguage(language)
  await setMenuLanguage(language)
}

async function handleProxySettingsChange(gateway: GatewayManager): Promise<void> {
  const settings = await getAllSettings()
  await syncProxyConfigToOpenClaw(settings, { preserveExistingWhenDisabled: false })
  await applyProxySettings(settings)
  if (gateway.getStatus().state === 'running') await gateway.restart()
}

/** Looks at everything before anything is stored: a text or a list would leave keys such as "0" behind. */
function entriesOf(values: unknown): [string, unknown][] {
  if (typeof values !== 'object' || !values || Array.isArray(values)) {
    throw new TypeError('Invalid settings: an object of keys and values is required')
  }
  const entries = Object.entries(values)
  const empty = entries.find(([, value]) => value === undefined)
  if (empty) throw new TypeError(`Invalid setting: ${empty[0]} has no value`)
  return entries
}

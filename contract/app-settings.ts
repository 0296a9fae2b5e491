export type ThemeSetting = 'light' | 'dark' | 'system'

export const SUPPORTED_LANGUAGE_CODES = ['en', 'zh', 'ja', 'ru', 'es', 'de', 'fr'] as const
export type LanguageCode = (typeof SUPPORTED_LANGUAGE_CODES)[number]

/**
 * The application's own settings, in the order of a freshly made store. Eight are only stored, and change nothing:
 * `startMinimized`, `gatewayPort`, `updateChannel`, `skippedVersions`, `sidebarCollapsed`, `selectedBundles`,
 * `enabledSkills` and `disabledSkills`.
 */
export interface AppSettings {
  theme: ThemeSetting
  language: string
  languageManuallySet: boolean
  startMinimized: boolean
  launchAtStartup: boolean
  telemetryEnabled: boolean
  machineId: string
  hasReportedInstall: boolean
  gatewayAutoStart: boolean
  gatewayPort: number
  gatewayToken: string
  proxyEnabled: boolean
  proxyServer: string
  proxyHttpServer: string
  proxyHttpsServer: string
  proxyAllServer: string
  proxyBypassRules: string
  updateChannel: string
  autoCheckUpdate: boolean
  autoDownloadUpdate: boolean
  skippedVersions: string[]
  sidebarCollapsed: boolean
  devModeUnlocked: boolean
  meetingMicInAppConsent: boolean
  rendererLocalPort: number
  selectedBundles: string[]
  enabledSkills: string[]
  disabledSkills: string[]
}

/** A new store's values. The service process then sets the system's language and makes a token for the gateway. */
export const DEFAULT_SETTINGS: AppSettings = {
  theme: 'light',
  language: 'en',
  languageManuallySet: false,
  startMinimized: false,
  launchAtStartup: false,
  telemetryEnabled: true,
  machineId: '',
  hasReportedInstall: false,
  gatewayAutoStart: true,
  gatewayPort: 18789,
  gatewayToken: '',
  proxyEnabled: false,
  proxyServer: '',
  proxyHttpServer: '',
  proxyHttpsServer: '',
  proxyAllServer: '',
  proxyBypassRules: '<local>;localhost;127.0.0.1;::1',
  updateChannel: 'stable',
  autoCheckUpdate: false,
  autoDownloadUpdate: false,
  skippedVersions: [],
  sidebarCollapsed: false,
  devModeUnlocked: false,
  meetingMicInAppConsent: false,
  rendererLocalPort: 0,
  selectedBundles: ['productivity', 'developer'],
  enabledSkills: [],
  disabledSkills: [],
}

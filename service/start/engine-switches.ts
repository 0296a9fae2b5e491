import { app } from 'electron'

const KEYRING = 'password-store'

/** All of this has to be said before the application is ready. */
export function applyWindowsAudioCaptureHintsIfNeeded(): void {
  if (process.platform !== 'win32' || process.env.TERNWICK_KEEP_AUDIO_SERVICE_OOP === '1') return
  addEngineFeatures('disable-features', 'AudioServiceOutOfProcess')
}

export function applyWindowsMediaServiceSandboxWorkaroundIfNeeded(): void {
  if (process.platform !== 'win32' || !app.isPackaged) return
  if (process.env.TERNWICK_KEEP_MEDIA_SERVICE_SANDBOX === '1') return
  addEngineFeatures('disable-features', 'AudioServiceSandbox', 'VideoCaptureServiceSandbox')
}

/**
 * On a desktop that it doesn't know, such as Sway or LXQt, the engine looks for no keyring, and no key or sign-in could
 * be stored. Most keyrings speak GNOME's protocol; KDE's own is found without us.
 */
export function findKeyringOnEveryLinuxDesktop({
  platform,
  env,
}: Pick<NodeJS.Process, 'platform' | 'env'> = process): void {
  if (platform !== 'linux' || app.commandLine.getSwitchValue(KEYRING)) return
  if (/KDE|plasma/i.test(`${env.XDG_CURRENT_DESKTOP} ${env.DESKTOP_SESSION}`)) return
  app.commandLine.appendSwitch(KEYRING, 'gnome-libsecret')
}

/** The engine keeps one value for each switch: features join those that are already there. */
export function addEngineFeatures(name: 'enable-features' | 'disable-features', ...features: string[]): void {
  const present = app.commandLine.getSwitchValue(name)
  app.commandLine.appendSwitch(name, [present, ...features].filter(Boolean).join(','))
}

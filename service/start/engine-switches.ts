import { app } from 'electron'

// The browser engine reads its switches once, so each function here has to run before the application is ready.

const KEYRING = 'password-store'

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
 * On desktops that the engine doesn't know, such as Sway or LXQt, it looks for no keyring, and no key or sign-in could
 * be stored. Most keyrings speak GNOME's protocol, so that is chosen there. The engine finds KDE's own keyring by
 * itself.
 */
export function findKeyringOnEveryLinuxDesktop({
  platform,
  env,
}: Pick<NodeJS.Process, 'platform' | 'env'> = process): void {
  if (platform !== 'linux' || app.commandLine.getSwitchValue(KEYRING)) return
  if (/KDE|plasma/i.test(`${env.XDG_CURRENT_DESKTOP} ${env.DESKTOP_SESSION}`)) return
  app.commandLine.appendSwitch(KEYRING, 'gnome-libsecret')
}

/** Adds features to a switch. The engine keeps only one value for each switch, so the present features are repeated. */
export function addEngineFeatures(name: 'enable-features' | 'disable-features', ...features: string[]): void {
  const present = app.commandLine.getSwitchValue(name)
  app.commandLine.appendSwitch(name, [present, ...features].filter(Boolean).join(','))
}

import { app } from 'electron'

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

/** The engine keeps one value for each switch: features join those that are already there. */
export function addEngineFeatures(name: 'enable-features' | 'disable-features', ...features: string[]): void {
  const present = app.commandLine.getSwitchValue(name)
  app.commandLine.appendSwitch(name, [present, ...features].filter(Boolean).join(','))
}

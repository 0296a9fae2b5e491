import { toast } from '../../base/chrome/toast'
import { apiRequest } from '../../base/host/api-request'
import { logRendererError } from '../../base/host/renderer-log'
import { getTranslator } from '../../base/i18n/i18n'
import { isMicNotFoundError, isMicNotReadableError, mediaErrorName } from '../recording/media-errors'
import { toastAndLogMeetingError } from '../connection/cloud-error-texts'

const LONG_TEXT_MS = 14_000

/** macOS asks for the microphone only once, and Windows never: a refusal can be taken back only in the settings. */
const PRIVACY_SETTINGS = {
  darwin: {
    text: 'devices.ipc.micRefusedOnMac',
    address: 'x-apple.systempreferences:com.apple.preference.security?Privacy_Microphone',
  },
  win32: { text: 'devices.ipc.micRefusedOnWindows', address: 'ms-settings:privacy-microphone' },
  linux: undefined,
} as const

/** Where a microphone is chosen. Windows also hides every microphone from applications that may not use it. */
const SOUND_SETTINGS = {
  darwin: {
    text: 'devices.ipc.micNotFoundOnMac',
    address: 'x-apple.systempreferences:com.apple.preference.sound?input',
  },
  win32: { text: 'devices.ipc.micDeviceNotFound', address: 'ms-settings:sound' },
  linux: { text: 'devices.ipc.micNotFoundOnLinux', address: undefined },
} as const

/** Says why no microphone could be opened, and what helps. */
export function tellMicrophoneProblem(error: unknown): void {
  const t = getTranslator()
  const details = { scope: 'IpcMeetingSessionHost', error }
  if (['NotAllowedError', 'PermissionDeniedError'].includes(mediaErrorName(error))) {
    const settings = PRIVACY_SETTINGS[window.bridge.platform]
    if (!settings) return void toast.error(t('devices.ipc.micPermissionDenied'))
    toast.error(t(settings.text), {
      action: openSettings(t('devices.ipc.openPrivacySettings'), settings.address),
    })
  } else if (isMicNotReadableError(error)) {
    toast.error(t('devices.ipc.micNotReadableInUse'))
  } else if (isMicNotFoundError(error)) {
    const settings = SOUND_SETTINGS[window.bridge.platform]
    const text = t(settings.text)
    logRendererError(`[IpcMeetingSessionHost] ${text}`, details)
    toast.error(text, {
      duration: LONG_TEXT_MS,
      ...(settings.address && {
        action: openSettings(t('devices.ipc.openWindowsSoundSettings'), settings.address),
      }),
    })
  } else {
    toastAndLogMeetingError(t('devices.ipc.micPermissionFailed'), details)
  }
}

const openSettings = (label: string, address: string) => ({
  label,
  onClick: () => void apiRequest('shell:openExternal', address).catch(() => undefined),
})

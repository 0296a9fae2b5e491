import { hostApiFetch } from '../../shell/host/host-api'

const SETTING = '/api/settings/meetingMicInAppConsent'
/** Where an earlier version stored it. */
const LEGACY_KEY = 'volmerin.meetingMicInAppConsent'

/** The user has allowed the application itself to use the microphone; the system's permission is another matter. */
export async function hasMicInAppConsent(): Promise<boolean> {
  const stored = await hostApiFetch<{ value?: unknown }>(SETTING).catch(() => undefined)
  if (stored?.value) return true
  if (localStorage.getItem(LEGACY_KEY) !== '1') return false
  await saveMicInAppConsent()
  return true
}

export async function saveMicInAppConsent(): Promise<void> {
  const body = JSON.stringify({ value: true })
  // Without it, the next start asks again.
  await hostApiFetch(SETTING, { method: 'PUT', body }).catch(() => undefined)
  localStorage.removeItem(LEGACY_KEY)
}

import { callRoute } from '../../base/host/host-api'
import { useSettingsStore } from '../../base/stores/settings-store'

/** Where an earlier version stored the consent. */
const LEGACY_KEY = 'volmerin.meetingMicInAppConsent'

/** The user has allowed the application itself to use the microphone; the system's permission is another matter. */
export async function hasMicInAppConsent(): Promise<boolean> {
  const stored = await callRoute('GET /api/settings/*', { at: ['meetingMicInAppConsent'] }).catch(
    () => undefined,
  )
  if (stored?.value) return true
  if (localStorage.getItem(LEGACY_KEY) !== '1') return false
  await saveMicInAppConsent()
  return true
}

export async function saveMicInAppConsent(): Promise<void> {
  try {
    await useSettingsStore.getState().saveSettings({ meetingMicInAppConsent: true })
    localStorage.removeItem(LEGACY_KEY)
  } catch (error) {
    console.warn('The next start asks for the microphone again:', error)
  }
}

import { useEffect, useEffectEvent } from 'react'
import { useNavigate } from 'react-router'
import { toast } from '../../base/chrome/toast'
import { useAuthStore } from '../../base/cloud/auth-store'
import { isFormOpen } from '../../base/dialogs/open-form'
import { getTranslator } from '../../base/i18n/i18n'
import { UPDATE_TOAST, useUpdateStore } from '../../base/stores/update-store'

/** Checks for an update when the user picks that in the tray. Signed out, the user only sees the login dialog. */
export function UpdateCheckStep() {
  const navigate = useNavigate()
  const check = useEffectEvent(async () => {
    if (!useAuthStore.getState().isLoggedIn) return
    const isPageShown = !isFormOpen()
    if (isPageShown) void navigate('/settings/check-updates')
    await useUpdateStore.getState().checkForUpdates()
    // All other results have a toast in any case.
    if (!isPageShown && useUpdateStore.getState().status === 'not-available')
      toast.success(getTranslator()('settings:updates.status.latest'), UPDATE_TOAST)
  })
  useEffect(() => window.bridge?.ipc.on('update:check', () => void check()), [])
  return null
}

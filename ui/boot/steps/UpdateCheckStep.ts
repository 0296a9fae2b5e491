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
    if (isPageShown) return
    // What the page would say. All other results have a toast in any case.
    const t = getTranslator()
    const { status, update } = useUpdateStore.getState()
    if (status === 'not-available') toast.success(t('settings:updates.status.latest'), UPDATE_TOAST)
    if (status === 'downloaded')
      toast.success(t('settings:updates.status.downloaded', { version: update?.version }), UPDATE_TOAST)
  })
  useEffect(() => window.bridge?.ipc.on('update:check', () => void check()), [])
  return null
}

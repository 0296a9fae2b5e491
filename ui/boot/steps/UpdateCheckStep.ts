import { useEffect, useEffectEvent } from 'react'
import { useNavigate } from 'react-router'
import { useAuthStore } from '../../base/cloud/auth-store'
import { isFormOpen } from '../../base/dialogs/open-form'
import { useUpdateStore } from '../../base/stores/update-store'

/** Checks for an update when the user picks that in the tray. Signed out, the user only sees the login dialog. */
export function UpdateCheckStep() {
  const navigate = useNavigate()
  const check = useEffectEvent(() => {
    if (!useAuthStore.getState().isLoggedIn) return
    if (!isFormOpen()) void navigate('/settings/check-updates')
    void useUpdateStore.getState().checkForUpdates()
  })
  useEffect(() => window.bridge?.ipc.on('update:check', () => check()), [])
  return null
}

import { useEffect, useEffectEvent } from 'react'
import { useNavigate } from 'react-router'
import { useAuthStore } from '../../base/cloud/auth-store'
import { useUpdateStore } from '../../base/stores/update-store'

/** Looks for an update when the tray asks. Signed out, the window that it has brought forward asks for the user first. */
export function UpdateCheckStep() {
  const navigate = useNavigate()
  const check = useEffectEvent(() => {
    if (!useAuthStore.getState().isLoggedIn) return
    void navigate('/settings/check-updates')
    void useUpdateStore.getState().checkForUpdates()
  })
  useEffect(() => window.bridge?.ipc.on('update:check', () => check()), [])
  return null
}

import { HUD_PATH } from '#contract/meeting-hud'
import { useEffect } from 'react'
import { useLocation } from 'react-router'
import { useAuthStore } from '../base/cloud/auth-store'
import { setUsbPresenceEnabled } from './usb-presence-controller'

/** Watches for the meeting kit while somebody is signed in. The main window does it for the floating one, too. */
export function UsbPresenceStep() {
  const isLoggedIn = useAuthStore(state => state.isLoggedIn)
  const isMainWindow = useLocation().pathname !== HUD_PATH
  const on = isLoggedIn && isMainWindow
  useEffect(() => {
    if (!on) return undefined
    setUsbPresenceEnabled(true)
    return () => setUsbPresenceEnabled(false)
  }, [on])
  return null
}

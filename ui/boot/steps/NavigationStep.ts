import { HUD_PATH } from '#contract/meeting-hud'
import { useEffect, useEffectEvent } from 'react'
import { useLocation, useNavigate } from 'react-router'
import { isFormOpen } from '../../base/dialogs/open-form'

/** Opens the page that the user has picked in the application menu or the tray. */
export function NavigationStep() {
  const { pathname } = useLocation()
  const navigate = useNavigate()
  const go = useEffectEvent((path: unknown) => {
    // The menu tells the front window. If that is the floating one, it must keep showing its recording controls.
    if (typeof path === 'string' && pathname !== HUD_PATH && !isFormOpen()) void navigate(path)
  })
  useEffect(() => {
    // The mouse's buttons for "back" and "forward".
    const hold = (event: MouseEvent) => event.button > 2 && isFormOpen() && event.preventDefault()
    window.addEventListener('mouseup', hold)
    return () => window.removeEventListener('mouseup', hold)
  }, [])
  useEffect(() => {
    if (window.bridge) return window.bridge.ipc.on('navigate', path => go(path))
    console.error(
      '[App] The page got no bridge. The log of the service process is in the folder "logs" of the user data.',
    )
  }, [])
  return null
}

import { HUD_PATH } from '#contract/meeting-hud'
import { useEffect, useEffectEvent } from 'react'
import { useLocation, useNavigate } from 'react-router'

/** Goes where the application menu and the tray send the window. */
export function NavigationStep() {
  const { pathname } = useLocation()
  const navigate = useNavigate()
  const go = useEffectEvent((path: unknown) => {
    // The menu asks the window in front, which may be the floating one: it keeps its recording controls.
    if (typeof path === 'string' && pathname !== HUD_PATH) void navigate(path)
  })
  useEffect(() => {
    if (window.bridge) return window.bridge.ipc.on('navigate', path => go(path))
    console.error(
      '[App] The page got no bridge. The log of the service process is in the folder "logs" of the user data.',
    )
  }, [])
  return null
}

import { useEffect, useEffectEvent } from 'react'
import { useLocation, useNavigate } from 'react-router'
import { readMeetingHudAction } from '#contract/meeting-hud'
import { isFormOpen } from '../../base/dialogs/open-form'
import { apiRequest } from '../../base/host/api-request'
import { hasLiveMeeting, useLiveMeetingStore } from '../live-meeting-store'
import { carryOutHudAction } from './hud-actions'
import { mirrorMeetingToHud, pushHudState } from './hud-state'

const MEETINGS_PATH = '/meetings'

/** Shows and hides the floating window for the main window, and does what the user asks for there. Draws nothing. */
export function MeetingHudController() {
  useHudWindow()
  useHudActions()
  useOverlayOnMeetingsPage()
  return null
}

function useHudWindow(): void {
  const hasSession = useLiveMeetingStore(hasLiveMeeting)
  const wanted = useLiveMeetingStore(state => state.hudWindowVisible)
  const compact = useLiveMeetingStore(state => state.hudCompactMode)

  // After a reload this page has no meeting, but the floating window may still show one.
  useEffect(endMeetingHud, [])

  useEffect(() => {
    if (!hasSession) return undefined
    // Needed even without a floating window: from now on the system doesn't slow this page's timers when it is hidden.
    pushHudState()
    const stop = mirrorMeetingToHud()
    return () => {
      stop()
      endMeetingHud()
    }
  }, [hasSession])

  useEffect(() => {
    if (!hasSession || !wanted) return undefined
    pushHudState()
    ask(compact ? 'meetingHud:setVisible' : 'meetingHud:setOverlayVisible', true)
    return hideMeetingHud
  }, [hasSession, wanted, compact])

  useEffect(
    () =>
      window.bridge.ipc.on('meeting-hud-chrome-mode', ({ hudWindowVisible, hudCompactMode }) => {
        if (asked === 0) useLiveMeetingStore.setState({ hudWindowVisible, hudCompactMode })
      }),
    [],
  )
}

/** Requests under way. Until they are answered, reports about the windows only repeat what was asked for here. */
let asked = 0

function ask(channel: 'meetingHud:setVisible' | 'meetingHud:setOverlayVisible', visible: boolean): void {
  asked += 1
  apiRequest(channel, visible)
    .catch(() => undefined)
    .finally(() => (asked -= 1))
}

function hideMeetingHud(): void {
  ask('meetingHud:setOverlayVisible', false)
  ask('meetingHud:setVisible', false)
}

function endMeetingHud(): void {
  hideMeetingHud()
  apiRequest('meetingHud:syncState', { active: false }).catch(() => undefined)
}

function useHudActions(): void {
  const navigate = useNavigate()
  const carryOut = useEffectEvent((text: string) => {
    const action = readMeetingHudAction(text)
    if (!action) return
    carryOutHudAction(action)
    if (action.name === 'expand' && !isFormOpen()) void navigate(MEETINGS_PATH)
  })
  useEffect(() => window.bridge.ipc.on('meeting-hud-action', text => carryOut(text)), [])
}

/** Hides a floating window that lies over the visible main window when the user opens another page. */
function useOverlayOnMeetingsPage(): void {
  const { pathname } = useLocation()
  useEffect(() => {
    const { hudWindowVisible, hudCompactMode, setHudWindowVisible } = useLiveMeetingStore.getState()
    if (hudWindowVisible && !hudCompactMode) setHudWindowVisible(false)
  }, [pathname])
}

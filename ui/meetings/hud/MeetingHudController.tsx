import { useEffect, useEffectEvent } from 'react'
import { useLocation, useNavigate } from 'react-router'
import { readMeetingHudAction } from '#contract/meeting-hud'
import { apiRequest } from '../../base/host/api-request'
import { hasLiveMeeting, useLiveMeetingStore } from '../live-meeting-store'
import { carryOutHudAction } from './hud-actions'
import { mirrorMeetingToHud, pushHudState } from './hud-state'

const MEETINGS_PATH = '/meetings'

/** The main window's side of the floating one: shows and hides it, and does what its user asks for. Draws nothing. */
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

  // A page that was loaded anew knows of no meeting.
  useEffect(endMeetingHud, [])

  useEffect(() => {
    if (!hasSession) return undefined
    // Also without the floating window: from now on this page's timers run while nobody sees it.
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

/** Requests under way. Until they are answered, what the windows do is what we have asked for. */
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
    if (action.name === 'expand') void navigate(MEETINGS_PATH)
  })
  useEffect(() => window.bridge.ipc.on('meeting-hud-action', text => carryOut(text)), [])
}

/** Over a visible main window the floating one belongs to the meetings page. */
function useOverlayOnMeetingsPage(): void {
  const { pathname } = useLocation()
  useEffect(() => {
    const { hudWindowVisible, hudCompactMode, setHudWindowVisible } = useLiveMeetingStore.getState()
    if (hudWindowVisible && !hudCompactMode) setHudWindowVisible(false)
  }, [pathname])
}

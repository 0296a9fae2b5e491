import { PictureInPicture2 } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { IconButton } from '../../base/components/Button'
import { StopRecordingIcon, Wave } from '../../base/components/icons'
import { formatElapsedMinutes } from '../format-elapsed-minutes'
import { MeetingRecordingMicSelect } from './MeetingRecordingMicSelect'
import {
  isReconnecting,
  isRecordingStopped,
  selectLiveSessionId,
  useLiveMeetingStore,
} from '../live-meeting-store'
import { usePageShown } from '../use-page-shown'
import { RecordingState } from './RecordingState'

/** The foot of a meeting that is being recorded. The floating window has the same controls and takes its place. */
export function RecordingBar() {
  const { t } = useTranslation()
  const controls = useLiveMeetingStore(state => state.recordingControls)
  const isFloating = useLiveMeetingStore(state => state.hudWindowVisible)
  const ending = useLiveMeetingStore(state => state.meetingEndLoading)
  const online = useLiveMeetingStore(state => state.networkOnline)
  const reconnecting = useLiveMeetingStore(isReconnecting)
  const stopped = useLiveMeetingStore(isRecordingStopped)
  const noMicrophone = useLiveMeetingStore(state => state.hearing.is === 'silent')
  const micId = useLiveMeetingStore(state => state.liveMeeting?.micId ?? '')
  const sessionId = useLiveMeetingStore(selectLiveSessionId)
  const isPageShown = usePageShown()
  // Its open menu would lie over the other page.
  if (!controls || isFloating || !isPageShown) return null
  const openHud = () => {
    const { setHudCompactMode, setHudWindowVisible } = useLiveMeetingStore.getState()
    setHudCompactMode(true)
    setHudWindowVisible(true)
  }
  return (
    <div className="column transport transport-live mb-5 flex-none">
      <ElapsedTime />
      <RecordingState
        ending={ending}
        online={online}
        reconnecting={reconnecting}
        paused={stopped}
        noMicrophone={noMicrophone}
      />
      <Wave still={stopped || reconnecting || !online || ending} />
      <span className="spacer" />
      <span className="divider" />
      <span className="transport-tools">
        <MeetingRecordingMicSelect
          micId={micId}
          sessionId={sessionId}
          onPickDevice={controls.setInputDevice}
          disabled={ending}
        />
        <IconButton
          icon={StopRecordingIcon}
          label={t(ending ? 'devices.ipc.recordingHudEnding' : 'devices.ipc.endMeeting')}
          aria-label={t('devices.ipc.endMeeting')}
          danger
          busy={ending}
          onClick={() => void controls.end()}
        />
        <IconButton
          id="meeting-recording-open-hud"
          icon={PictureInPicture2}
          label={t('devices.ipc.recordingHudExpand')}
          onClick={openHud}
        />
      </span>
    </div>
  )
}

/** A component of its own, so that only this text is drawn anew every second. */
function ElapsedTime() {
  const seconds = useLiveMeetingStore(state => state.hudElapsedSec)
  return <time>{formatElapsedMinutes(seconds)}</time>
}

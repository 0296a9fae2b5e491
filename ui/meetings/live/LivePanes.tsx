import { useTranslation } from 'react-i18next'
import { isMeetingLanguage } from '../languages'
import { useLiveMeetingStore } from '../live-meeting-store'
import { PaneState, StartButton, StateLine, Waiting } from '../PaneState'
import { chosenTarget } from './live-languages'
import './live.css'
import { LiveLines } from './LiveLines'

export function LiveTranscriptPane({ active }: { active: boolean }) {
  const lines = useLiveMeetingStore(state => state.liveTranscriptLines)
  return lines.length > 0 ? (
    <LiveLines kind="transcript" lines={lines} active={active} />
  ) : (
    <WaitingForWords />
  )
}

export function LiveTranslationPane({ active }: { active: boolean }) {
  const { t } = useTranslation()
  const lines = useLiveMeetingStore(state => state.liveTranslationLines)
  const source = useLiveMeetingStore(state => state.liveTranslationSourceLang)
  const target = useLiveMeetingStore(chosenTarget)
  const skipsSameLanguage = useLiveMeetingStore(state => state.skipSameLangTranslationSubscribeOnce)

  const obstacle = isMeetingLanguage(source) ? undefined : 'devices.ipc.speechNotTranslatable'

  if (lines.length > 0)
    return (
      <>
        <LiveLines kind="translation" lines={lines} active={active} />
        {obstacle && (
          <StateLine>
            <p className="muted">{t(obstacle)}</p>
          </StateLine>
        )}
      </>
    )
  if (target && !obstacle && (source !== target || !skipsSameLanguage)) return <WaitingForWords />
  const start = () => {
    const { recordingControls, setSkipSameLangTranslationSubscribeOnce } = useLiveMeetingStore.getState()
    setSkipSameLangTranslationSubscribeOnce(false)
    recordingControls?.startTranscript()
  }
  return (
    <PaneState>
      <StartButton
        busy={false}
        missing={obstacle ?? (target ? undefined : 'devices.ipc.meetingTranslationSelectTargetLangHint')}
        onClick={start}
      >
        {t('devices.ipc.startTranslation')}
      </StartButton>
    </PaneState>
  )
}

function WaitingForWords() {
  const { t } = useTranslation()
  return <Waiting>{t('devices.ipc.waitingSpeech')}</Waiting>
}

import { Captions, FileText, Languages, Network } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { Button } from '../../base/components/Button'
import { hasLiveMeeting, useLiveMeetingStore } from '../live-meeting-store'
import { ExpandColumnButton } from '../../base/chrome/ColumnButtons'
import './landing.css'
import { startRecording } from '../session/start-meeting'

const FEATURES = [
  { id: 'transcribe', text: 'Transcribe', icon: Captions },
  { id: 'translation', text: 'Translation', icon: Languages },
  { id: 'summary', text: 'Summary', icon: FileText },
  { id: 'mindmap', text: 'Mindmap', icon: Network },
]

/** The meetings page while there is no meeting to show. */
export function Landing() {
  const { t } = useTranslation()
  const isRecording = useLiveMeetingStore(hasLiveMeeting)
  return (
    <main id="meetings-landing" className="sheet landing scroll relative">
      <ExpandColumnButton id="meetings-expand-secondary" label={t('sidebar.expandMeetingsPanel')} />
      <div className="column">
        <h1>{t('devices.ipc.meetingsLandingTitle')}</h1>
        <p>{t('devices.ipc.meetingsLandingDesc')}</p>
        <Button id="meetings-landing-start" disabled={isRecording} onClick={() => void startRecording()}>
          {t('devices.ipc.meetingsLandingStart')}
        </Button>
        <div className="tiles">
          {FEATURES.map(({ id, text, icon: Icon }) => (
            <div key={id} id={`meetings-landing-feature-${id}`} className="tile">
              <Icon className="icon" />
              <h2>{t(`devices.ipc.meetingsLandingFeature${text}Title`)}</h2>
              <p className="muted">{t(`devices.ipc.meetingsLandingFeature${text}Desc`)}</p>
            </div>
          ))}
        </div>
      </div>
    </main>
  )
}

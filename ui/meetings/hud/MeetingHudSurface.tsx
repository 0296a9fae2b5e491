import { ArrowRight, Globe, Maximize2 } from 'lucide-react'
import { useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { writeMeetingHudAction, type MeetingHudAction, type MeetingHudState } from '#contract/meeting-hud'
import { addSessionSteps } from '../../base/cloud/session-steps'
import { apiRequest } from '../../base/host/api-request'
import { Button } from '../../base/components/Button'
import { StopRecordingIcon } from '../../base/components/icons'
import { audioLanguageChoices, isMeetingLanguage, translationLanguageChoices } from '../languages'
import { RecordingState } from '../live/RecordingState'
import './hud.css'
import { HudLanguagePicker } from './HudLanguagePicker'
import { MeetingRecordingMicSelect } from '../live/MeetingRecordingMicSelect'
import { speakerPrefix } from './speaker-prefix'
import { useHudContentSize } from './use-hud-content-size'

type Picker = 'mic' | 'audioLang' | 'translationTarget'

// This window lives as long as a meeting is recorded. An expired session is ended by the main one, after that.
addSessionSteps({ isRecording: () => true })

/** The page of the floating window. It shows the main window's meeting and tells that window what the user does. */
export function MeetingHudSurface() {
  const [state, setState] = useState<MeetingHudState>()
  const [openPicker, setOpenPicker] = useState<Picker | null>(null)

  useEffect(() => window.bridge.ipc.on('meeting-hud-state', setState), [])
  useEffect(() => window.bridge.ipc.on('meeting-hud-room', limitWidth), [])
  useEffect(() => window.bridge.ipc.on('meeting-hud-dismiss-pickers', () => setOpenPicker(null)), [])
  // Must follow the listeners above: the service process answers the first report with the meeting's state.
  useEffect(() => {
    apiRequest('meetingHud:setPickerOpen', openPicker !== null).catch(() => undefined)
  }, [openPicker])

  if (!state?.active) return null
  const picker = (name: Picker) => ({
    open: openPicker === name,
    onOpenChange: (open: boolean) =>
      setOpenPicker(current => (open ? name : current === name ? null : current)),
  })
  const Content = state.liveTranscriptSubscribed ? Panel : Pill
  return <Content state={state} picker={picker} isPickerOpen={openPicker !== null} />
}

/** The window follows its page's size, so only the screen can tell the page where to wrap. */
const limitWidth = (room: number) => document.documentElement.style.setProperty('--room', `${room}px`)

interface ContentProps {
  state: MeetingHudState
  picker: (name: Picker) => { open: boolean; onOpenChange: (open: boolean) => void }
  isPickerOpen: boolean
}

function act(action: MeetingHudAction): void {
  apiRequest('meetingHud:userAction', writeMeetingHudAction(action)).catch(() => undefined)
}

/** The small form of the floating window: status and controls. */
function Pill({ state, picker, isPickerOpen }: ContentProps) {
  const root = useHudContentSize()
  return (
    <main ref={root} className="hud-root" data-picker-open={isPickerOpen || undefined}>
      <div className="hud">
        <RecordingState {...soundOf(state)} />
        <Controls state={state} picker={picker} />
      </div>
    </main>
  )
}

/** The large form: also the newest spoken line and its languages. */
function Panel({ state, picker, isPickerOpen }: ContentProps) {
  const root = useHudContentSize()
  const panel = useRef<HTMLDivElement>(null)
  const isTranslatable = isMeetingLanguage(state.liveTranscriptAudioLanId)
  const translates = isTranslatable && state.liveTranscriptMode === 'translation'
  // The panel keeps the width that a long word has given it, so that its buttons don't move to and fro.
  useLayoutEffect(() => {
    panel.current?.style.setProperty('--widest', `${panel.current.offsetWidth}px`)
  })
  return (
    <main ref={root} className="hud-root" data-picker-open={isPickerOpen || undefined}>
      <div ref={panel} key={String(translates)} className="hud-panel">
        <div className="hud-head">
          <RecordingState {...soundOf(state)} />
          {translates ? (
            <TranslationLanguages state={state} picker={picker} />
          ) : (
            <AudioLanguage state={state} picker={picker} isTranslatable={isTranslatable} />
          )}
          <Controls state={state} picker={picker} />
        </div>
        <NewestLine line={state.lastLine} translates={translates} />
      </div>
    </main>
  )
}

/** A connection that is being restored is shown as such, whatever the network's state. */
const soundOf = ({ networkOnline, recordWsReconnecting, paused, noMicrophone }: MeetingHudState) => ({
  online: networkOnline || recordWsReconnecting,
  reconnecting: recordWsReconnecting,
  paused,
  noMicrophone,
})

function Controls({ state, picker }: Omit<ContentProps, 'isPickerOpen'>) {
  const { t } = useTranslation()
  // The buttons have the system's own tooltips, since ours would be cut off at the window's edge.
  const end = t('devices.ipc.recordingHudStop')
  const restore = t('devices.ipc.recordingHudMinimizePanel')
  return (
    <div className="hud-controls">
      <MeetingRecordingMicSelect
        surface="hud"
        micId={state.micId}
        sessionId={state.sessionId}
        disabled={!state.controlsEnabled}
        onPickDevice={(deviceId, microphone) => act({ name: 'micInput', deviceId, ...microphone })}
        {...picker('mic')}
      />
      <button
        type="button"
        className="icon-button icon-button-danger"
        title={end}
        disabled={!state.controlsEnabled}
        onClick={() => act({ name: 'end' })}
      >
        <StopRecordingIcon className="icon" />
      </button>
      <span className="divider" />
      <button type="button" className="icon-button" title={restore} onClick={() => act({ name: 'expand' })}>
        <Maximize2 className="icon" />
      </button>
    </div>
  )
}

function AudioLanguage({
  state,
  picker,
  isTranslatable,
}: Omit<ContentProps, 'isPickerOpen'> & { isTranslatable: boolean }) {
  const { t } = useTranslation()
  const options = useMemo(() => audioLanguageChoices(t), [t])
  const placeholder = t('devices.ipc.meetingDetailAudioLangSelectPlaceholder')
  return (
    <>
      <span className="muted">{t('devices.ipc.hudAudioSourceLabel')}</span>
      <HudLanguagePicker
        value={state.liveTranscriptAudioLanId}
        options={options}
        placeholder={placeholder}
        listTitle={placeholder}
        onPick={code => act({ name: 'audioLang', code })}
        dataTestId="meeting-hud-audio-lang"
        {...picker('audioLang')}
      />
      <Button
        variant="quiet"
        small
        icon={Globe}
        disabled={!isTranslatable}
        title={isTranslatable ? undefined : t('devices.ipc.speechNotTranslatable')}
        onClick={() => act({ name: 'enableTranslation' })}
      >
        {t('devices.ipc.hudEnableTranslation')}
      </Button>
    </>
  )
}

function TranslationLanguages({ state, picker }: Omit<ContentProps, 'isPickerOpen'>) {
  const { t } = useTranslation()
  const options = useMemo(() => translationLanguageChoices(t), [t])
  const spoken = state.liveTranslationSourceLang || state.liveTranscriptAudioLanId
  return (
    <>
      <span className="truncate">
        {[...options, ...audioLanguageChoices(t)].find(({ value }) => value === spoken)?.label ??
          (spoken || t('devices.ipc.meetingDetailAudioLangSelectPlaceholder'))}
      </span>
      <ArrowRight className="icon flex-none" />
      <HudLanguagePicker
        value={state.liveTranslationTargetLang}
        options={options}
        placeholder={t('devices.ipc.meetingDetailTranslationLangSelectPlaceholder')}
        listTitle={t('devices.ipc.targetLang')}
        onPick={code => act({ name: 'translationTarget', code })}
        dataTestId="meeting-hud-translation-target-lang"
        {...picker('translationTarget')}
      />
      <Button variant="quiet" small icon={Globe} onClick={() => act({ name: 'disableTranslation' })}>
        {t('devices.ipc.hudDisableTranslation')}
      </Button>
    </>
  )
}

function NewestLine({ line, translates }: { line: MeetingHudState['lastLine']; translates: boolean }) {
  const { t } = useTranslation()
  const area = useRef<HTMLDivElement>(null)
  const { speaker = '', time, text } = line ?? {}
  // The newest line may have been said before the translation was switched on or off.
  const translation = translates ? line?.translation : undefined
  useLayoutEffect(() => {
    if (!area.current) return
    area.current.scrollTo({ top: area.current.scrollHeight })
    // The window keeps the height that a long sentence has given it, or it would change with every sentence.
    area.current.style.minHeight = `${area.current.offsetHeight}px`
  }, [text, translation])
  return (
    <div ref={area} className="hud-lines" data-translates={translates || undefined}>
      <p>
        <b>{speakerPrefix(speaker, t)}</b> {time && <time>{time}</time>}
      </p>
      <p className={translation ? 'hud-source' : undefined}>{text || t('devices.ipc.hudPlaceholder')}</p>
      {translation && <p data-testid="meeting-hud-last-line-translation">{translation}</p>}
    </div>
  )
}

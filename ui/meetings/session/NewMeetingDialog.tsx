import { Mic } from 'lucide-react'
import { useEffect, useEffectEvent, useState } from 'react'
import { useTranslation } from 'react-i18next'
import type { MicrophoneEntry } from '#contract/bridge'
import { toast } from '../../base/chrome/toast'
import { Choices } from '../../base/components/Choices'
import { Field, Input } from '../../base/components/Input'
import { PickerField } from '../../base/components/Picker'
import { useBusy } from '../../base/components/use-busy'
import { DialogButton, DialogClose, DialogFooter, ModalDialog } from '../../base/dialogs/ModalDialog'
import { getTranslator, i18n } from '../../base/i18n/i18n'
import { audioLanguageChoices, translationLanguageChoices } from '../languages'
import { useLiveMeetingStore, type LiveMeeting } from '../live-meeting-store'
import { enumerateMicrophones, MIC_SYSTEM_DEFAULT_ID } from '../microphones'
import { pickPreferredMicrophone } from '../recording/preferred-microphone'
import { toastAndLogMeetingError } from '../connection/cloud-error-texts'
import {
  newMeetingForm,
  problemOf,
  toMeeting,
  withSourceLanguage,
  type NewMeetingForm,
} from './new-meeting-form'

/** Sets a meeting up before it starts. It stays open until the meeting exists or has failed. */
export function NewMeetingDialog({
  onStart,
  onClose,
}: {
  onStart: (meeting: LiveMeeting) => Promise<void>
  onClose: () => void
}) {
  const { t } = useTranslation()
  const [form, setForm] = useState(() => newMeetingForm('realtime', i18n.language))
  const change = (values: Partial<NewMeetingForm>) => setForm(current => ({ ...current, ...values }))
  const microphones = useMicrophones(micId => change({ micId }))
  const [asking, run] = useBusy()
  const creating = useLiveMeetingStore(state => state.meetingCreateLoading)
  const starting = asking || creating

  const start = () => {
    const problem = problemOf(form, microphones ?? [])
    if (problem) toast.error(t(problem))
    else void run(() => onStart(toMeeting(form, microphones ?? [])))
  }

  const spoken = translationLanguageChoices(t)
  const micHint = microphones ? 'devices.ipc.micListEmpty' : 'devices.ipc.micListLoading'
  return (
    <ModalDialog
      open
      title={t('devices.ipc.dialogTitle')}
      description={t('devices.ipc.dialogDesc')}
      cardClassName="new-meeting"
      onEscape={onClose}
      footer={
        <DialogFooter>
          <DialogButton variant="secondary" onClick={onClose}>
            {t('actions.cancel')}
          </DialogButton>
          <DialogButton
            icon={Mic}
            busy={starting}
            busyText={t('devices.ipc.starting')}
            disabled={!microphones?.length}
            onClick={start}
          >
            {t('devices.ipc.startTranscribe')}
          </DialogButton>
        </DialogFooter>
      }
    >
      <Field label={t('devices.ipc.meetingName')}>
        <Input
          value={form.title}
          placeholder={t('devices.ipc.meetingNamePlaceholder')}
          onChange={event => change({ title: event.target.value })}
        />
      </Field>
      <Field
        label={t('devices.ipc.transcribeMode')}
        hint={t(
          form.mode === 'realtime' ? 'devices.ipc.modeRealtimeDesc' : 'devices.ipc.modeTranscribeOnlyDesc',
        )}
      >
        <Choices
          label={t('devices.ipc.transcribeMode')}
          value={form.mode}
          options={[
            { value: 'realtime', label: t('devices.ipc.modeRealtime') },
            { value: 'transcribe_only', label: t('devices.ipc.modeTranscribeOnly') },
          ]}
          onChange={mode => change({ mode })}
        />
      </Field>
      {form.mode === 'realtime' ? (
        <div className="field-grid items-start">
          <PickerField
            label={t('devices.ipc.sourceLang')}
            value={form.sourceLang}
            options={spoken}
            onChange={code => setForm(withSourceLanguage(form, code))}
          />
          <PickerField
            label={t('devices.ipc.targetLang')}
            hint={t('devices.ipc.targetLangHint')}
            value={form.targetLang}
            options={spoken.filter(({ value }) => value !== form.sourceLang)}
            onChange={targetLang => change({ targetLang })}
          />
        </div>
      ) : (
        <PickerField
          label={t('devices.ipc.transcribeLang')}
          value={form.asrLangCode}
          options={audioLanguageChoices(t)}
          onChange={asrLangCode => change({ asrLangCode })}
        />
      )}
      <PickerField
        label={t('devices.ipc.selectMic')}
        disabled={!microphones?.length}
        placeholder={t(micHint)}
        value={microphones?.length ? form.micId || MIC_SYSTEM_DEFAULT_ID : ''}
        options={[
          { value: MIC_SYSTEM_DEFAULT_ID, label: t('devices.ipc.micSystemDefault') },
          ...(microphones ?? [])
            .filter(({ deviceId }) => deviceId.trim())
            .map(({ deviceId, label }) => ({ value: deviceId, label: label.trim() || deviceId })),
        ]}
        onChange={id => change({ micId: id === MIC_SYSTEM_DEFAULT_ID ? '' : id })}
      />
      <Field label={t('devices.ipc.speakerDiarization')} hint={t('devices.ipc.speakerDiarizationDesc')}>
        <Choices
          label={t('devices.ipc.speakerDiarization')}
          value={form.speakerDiarization ? 'yes' : 'no'}
          options={[
            { value: 'yes', label: t('devices.ipc.yes') },
            { value: 'no', label: t('devices.ipc.no') },
          ]}
          onChange={answer => change({ speakerDiarization: answer === 'yes' })}
        />
      </Field>
      <DialogClose onClick={onClose} />
    </ModalDialog>
  )
}

/** The microphones to choose from, undefined while they are being listed. Proposes one of them. */
function useMicrophones(propose: (micId: string) => void): MicrophoneEntry[] | undefined {
  const [microphones, setMicrophones] = useState<MicrophoneEntry[]>()
  const show = useEffectEvent((found: MicrophoneEntry[]) => {
    setMicrophones(found)
    propose(pickPreferredMicrophone(found))
  })
  useEffect(() => {
    const open = new AbortController()
    void listMicrophonesOrTell(open.signal).then(found => {
      if (!open.signal.aborted) show(found)
    })
    return () => open.abort()
  }, [])
  return microphones
}

async function listMicrophonesOrTell(wanted: AbortSignal): Promise<MicrophoneEntry[]> {
  try {
    return await enumerateMicrophones()
  } catch (error) {
    if (wanted.aborted) return []
    const text = getTranslator()('devices.ipc.toastMicListError')
    toastAndLogMeetingError(text, { scope: 'NewMeetingDialog', error })
    return []
  }
}

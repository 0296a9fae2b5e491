import { Mic } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import type { MicrophoneEntry } from '#contract/bridge'
import type { RecordingControls } from '../live-meeting-store'
import { listMicrophones } from '../microphones'
import { ChoiceMenu } from '../../base/components/ChoiceMenu'

/** Changes the microphone of the meeting in progress. */
export function MeetingRecordingMicSelect({
  surface = 'default',
  micId,
  sessionId,
  onPickDevice,
  disabled,
  open,
  onOpenChange,
}: {
  /** "hud": in the floating window. */
  surface?: 'default' | 'hud'
  micId: string
  sessionId: string
  onPickDevice: RecordingControls['setInputDevice']
  disabled?: boolean
  open?: boolean
  onOpenChange?: (open: boolean) => void
}) {
  const { t } = useTranslation()
  const isHud = surface === 'hud'
  const [microphones, refresh] = useMicrophones(sessionId, isHud)
  const title = t('devices.ipc.selectMic')
  const pick = (deviceId: string) => {
    const { label = '', groupId } = microphones.find(entry => entry.deviceId === deviceId) ?? {}
    onPickDevice(deviceId, { label: label.trim() || undefined, groupId })
  }
  return (
    <ChoiceMenu
      trigger={
        <button
          type="button"
          className="icon-button"
          title={title}
          disabled={disabled}
          data-testid={isHud ? 'meeting-hud-mic-select' : 'meetings-recording-mic-select'}
        >
          <Mic className="icon" />
        </button>
      }
      title={title}
      value={micId.trim()}
      options={microphones.map(({ deviceId, label }) => ({
        value: deviceId,
        label: label.trim() || deviceId,
      }))}
      emptyText={isHud ? t('devices.ipc.micListEmpty') : undefined}
      side={isHud ? 'bottom' : 'top'}
      open={open}
      onOpenChange={opens => {
        if (opens) refresh()
        onOpenChange?.(opens)
      }}
      onPick={pick}
    />
  )
}

/** Lists the microphones again for each meeting and whenever the user opens the list: they come and go. */
function useMicrophones(sessionId: string, preferPreloadMicApi: boolean) {
  const [microphones, setMicrophones] = useState<MicrophoneEntry[]>([])
  const refresh = () => {
    listMicrophones({ preferPreloadMicApi }).then(
      listed => setMicrophones(listed.filter(({ deviceId }) => deviceId.trim())),
      () => setMicrophones([]),
    )
  }
  // oxlint-disable-next-line react/exhaustive-deps -- a new meeting is the reason, not a value that is read
  useEffect(refresh, [sessionId])
  return [microphones, refresh] as const
}

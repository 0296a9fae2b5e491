import { useTranslation } from 'react-i18next'

/** What the recording does at this moment, in a word and its colour. The first thing that is true counts. */
export function RecordingState({
  ending,
  online,
  reconnecting,
  paused,
  noMicrophone,
}: {
  ending?: boolean
  online: boolean
  reconnecting: boolean
  paused: boolean
  noMicrophone: boolean
}) {
  const { t } = useTranslation()
  const [look, text] = ending
    ? (['wait', 'recordingHudEnding'] as const)
    : !online
      ? (['wait', 'recordingHudOfflineNetwork'] as const)
      : reconnecting
        ? (['wait', 'recordingHudReconnecting'] as const)
        : paused
          ? (['off', 'recordingHudStopped'] as const)
          : noMicrophone
            ? (['wait', 'recordingHudNoMicrophone'] as const)
            : (['on', 'recordingHudInProgress'] as const)
  return <output className={`state state-${look}`}>{t(`devices.ipc.${text}`)}</output>
}

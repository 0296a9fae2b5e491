import type { TFunction } from 'i18next'

export function formatMeetingDuration(seconds: number | undefined, t: TFunction): string {
  return t('devices.ipc.meetingDetailDurationPrefix') + durationPart(seconds, t)
}

function durationPart(seconds: number | undefined, t: TFunction): string {
  if (seconds === undefined || !Number.isFinite(seconds) || seconds < 0)
    return t('devices.ipc.meetingDetailDurationUnknown')
  const m = Math.floor(seconds / 60)
  const s = Math.floor(seconds % 60)
  if (m === 0) return t('devices.ipc.meetingDetailDurationSecondsPart', { s })
  if (s === 0) return t('devices.ipc.meetingDetailDurationMinutesPart', { m })
  return t('devices.ipc.meetingDetailDurationMinSecPart', { m, s })
}

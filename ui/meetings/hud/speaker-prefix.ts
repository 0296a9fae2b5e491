import type { TFunction } from 'i18next'
import { isSpeakerLabel } from '../transcript/speakers'

/** The speaker of the newest line, with a colon. */
export function speakerPrefix(speaker: string, t: TFunction): string {
  const name = speaker.trim()
  if (!name) return t('devices.ipc.hudSpeakerPrefixDefault')
  return isSpeakerLabel(name)
    ? `${name.replace(/[:：]$/, '')}：`
    : t('devices.ipc.hudSpeakerPrefixNamed', { name })
}

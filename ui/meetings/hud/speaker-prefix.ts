import type { TFunction } from 'i18next'

/** Names that the cloud has already made a label of, in the language of the speech. */
const LABELLED = /^(发言人|发言者|speaker)/i

/** What stands before the time of the newest line. */
export function speakerPrefix(speaker: string, t: TFunction): string {
  const name = speaker.trim()
  if (!name) return t('devices.ipc.hudSpeakerPrefixDefault')
  return LABELLED.test(name)
    ? `${name.replace(/[:：]$/, '')}：`
    : t('devices.ipc.hudSpeakerPrefixNamed', { name })
}

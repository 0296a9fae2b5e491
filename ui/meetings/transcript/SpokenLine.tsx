import { memo } from 'react'
import type { TFunction } from 'i18next'
import { useTranslation } from 'react-i18next'
import { classes } from '../../base/components/classes'
import type { MeetingTranscriptLine } from '../meeting-records'
import { formatSpeakerLabel } from './speakers'

/** Letters of other scripts have no italics: the browser would only slant them. */
const CAN_SLANT = /^[\p{Script=Latin}\p{Script=Greek}\p{Script=Cyrillic}\p{Script=Common}]*$/u

/** Drawing a longer text (in characters) would stop the page, and with it the sound of a recording. */
const MAX_DRAWN = 100_000
const cut = (text: string) => (text.length > MAX_DRAWN ? `${text.slice(0, MAX_DRAWN)}…` : text)

const nameOf = (speaker: string, t: TFunction) =>
  formatSpeakerLabel(
    speaker,
    t('devices.ipc.meetingDetailSpeakerLabel'),
    t('devices.ipc.meetingDetailSpeakerFallback'),
  )

/** One spoken line: speaker and time in the margin, the words beside them, and below the words their translation. */
export const SpokenLine = memo(function SpokenLine({
  line: { speaker, time, ...words },
  voice = 1,
  translated = false,
}: {
  line: MeetingTranscriptLine
  /** Number of the speaker's colour. */
  voice?: number
  translated?: boolean
}) {
  const { t } = useTranslation()
  const text = cut(words.text)
  const translation = cut(words.translation ?? '')
  return (
    <div className={`line voice-${voice}`}>
      <p className="line-who">
        <b>{nameOf(speaker, t)}</b> {time}
      </p>
      <div className="line-text">
        {translated ? (
          <>
            <p className="line-source">{text || '-'}</p>
            <p className={classes('line-translation', CAN_SLANT.test(translation) && 'italic')}>
              {translation || '-'}
            </p>
          </>
        ) : (
          text || '-'
        )}
      </div>
    </div>
  )
})

/** What a browser copies of the line when it is drawn. */
export function textOfLine(
  { speaker, time, text, translation }: MeetingTranscriptLine,
  translated: boolean,
  t: TFunction,
): string {
  const words = translated ? `${text || '-'}\n\n${translation || '-'}\n` : text || '-'
  return `${nameOf(speaker, t)}\n${time}\n\n${words}`
}

import { memo } from 'react'
import { useTranslation } from 'react-i18next'
import { classes } from '../../base/components/classes'
import type { MeetingTranscriptLine } from '../meeting-records'
import { formatSpeakerLabel } from './speakers'

/** Letters of other scripts have no italics: the browser would only slant them. */
const CAN_SLANT = /^[\p{Script=Latin}\p{Script=Greek}\p{Script=Cyrillic}\p{Script=Common}]*$/u

/** Drawing a longer text (in characters) would stop the page, and with it the sound of a recording. */
const MAX_DRAWN = 100_000
const cut = (text: string) => (text.length > MAX_DRAWN ? `${text.slice(0, MAX_DRAWN)}…` : text)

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
  const label = t('devices.ipc.meetingDetailSpeakerLabel')
  const fallback = t('devices.ipc.meetingDetailSpeakerFallback')
  return (
    <div className={`line voice-${voice}`}>
      <p className="line-who">
        <b>{formatSpeakerLabel(speaker, label, fallback)}</b> {time}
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

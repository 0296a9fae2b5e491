import { useTranslation } from 'react-i18next'
import { SpokenAnswer } from '../../base/components/SpokenAnswer'
import { withLabel } from '../../base/i18n/with-label'
import type { IntelPane, TranscriptPane, TranslationPane } from '../detail/panes'

type Pane = TranscriptPane | TranslationPane | IntelPane

const OUTCOMES: Partial<Record<Pane, 'COMPLETED' | 'FAILED'>> = {
  lines: 'COMPLETED',
  content: 'COMPLETED',
  oldContent: 'FAILED',
  failed: 'FAILED',
}

/** Tells a screen reader what has become of a job that the user waits for. */
export function SpokenResult({ name, pane, busy }: { name: string; pane: Pane; busy: boolean }) {
  const { t } = useTranslation()
  const outcome = OUTCOMES[pane]
  return (
    <SpokenAnswer
      awaited={busy || pane === 'analyzing'}
      answer={outcome && withLabel(name, t(`devices.ipc.transcriptStatus.${outcome}`))}
    />
  )
}

import { FileText, List } from 'lucide-react'
import { useMemo } from 'react'
import { useTranslation } from 'react-i18next'
import { Badge } from '../../base/components/Badge'
import { Card } from '../../base/components/Card'
import { Markdown } from '../../base/components/Markdown'
import { normalizeSummaryMarkdown, splitSummarySections } from './summary-document'

/** A meeting's summary: what it is about, then one card for each section. */
export function MeetingSummaryView({ markdown }: { markdown: string }) {
  const { t } = useTranslation()
  const { docTitle, preface, sections } = useMemo(
    () => splitSummarySections(normalizeSummaryMarkdown(markdown), t),
    [markdown, t],
  )
  const highlights = sections.filter(({ tone }) => tone !== 'normal').length
  return (
    <div className="column grid grid-cols-1 gap-3 pt-5 pb-7">
      <header className="pb-3" dir="auto">
        <h2 className="card-title">
          <FileText className="icon" />
          {docTitle}
        </h2>
        <p className="mt-2 mb-2.5 flex flex-wrap gap-1">
          <Badge>{t('devices.ipc.summarySectionCount', { count: sections.length })}</Badge>
          <Badge>{t('devices.ipc.summaryHighlightCount', { count: highlights })}</Badge>
        </p>
        {preface && <Markdown>{preface}</Markdown>}
      </header>
      {sections.map(section => (
        <div key={section.id} dir="auto">
          <Card heading="h3" title={section.title} icon={List}>
            <div className="mt-2">
              <Markdown>{section.markdown || t('devices.ipc.summaryEmptyContent')}</Markdown>
            </div>
          </Card>
        </div>
      ))}
    </div>
  )
}

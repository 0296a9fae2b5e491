import { Check, ChevronDown, Copy, Download } from 'lucide-react'
import { useId, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { Button } from '../../base/components/Button'
import { AnswerText } from './AnswerText'
import { copyAnswer } from './copy-answer'
import { summaryOfContent } from './summary-of-content'
import type { Thread } from './threads'

/** A finished report or deck, to read, copy and take away. */
export function ResultCard({ thread }: { thread: Thread }) {
  const { t } = useTranslation()
  const { role, content, citations, resultMeta: meta = {} } = thread.message
  const kind = role === 'report_result' ? 'report' : 'ppt'
  const isReport = kind === 'report'
  const [isExpanded, setExpanded] = useState(false)
  const textId = useId()
  const count = (key: string, value: number | undefined) =>
    value !== undefined && t(`meetingWorkspace.conversation.${key}`, { count: value })
  const facts = [
    meta.period,
    count('meetings', meta.meetingCount),
    count('words', meta.wordCount),
    count('pages', meta.pageCount),
    count('sources', meta.sourceCount),
  ].filter(Boolean)
  return (
    <section className="result">
      <div className="result-head">
        <p className="result-state">
          <Check className="icon" />
          {isReport ? t('meetingWorkspace.conversation.reportComplete') : content}
        </p>
        {meta.title && <h2 className="result-title">{meta.title}</h2>}
        {isReport && (
          <p className="result-summary">
            {summaryOfContent(content) || t('meetingWorkspace.conversation.resultReady')}
          </p>
        )}
        {facts.length > 0 && <p className="result-facts">{facts.join(' · ')}</p>}
      </div>
      <div className="result-tools">
        {meta.fileUrl && (
          // The system's browser downloads the file, since the main window opens no second window.
          <a
            className="button button-primary"
            href={meta.fileUrl}
            target="_blank"
            rel="noreferrer"
            download={meta.fileName}
          >
            <Download className="icon" />
            {t('meetingWorkspace.conversation.download', { kind: t(`meetingWorkspace.templates.${kind}`) })}
          </a>
        )}
        {isReport && content && (
          <Button
            variant="quiet"
            icon={ChevronDown}
            aria-expanded={isExpanded}
            aria-controls={textId}
            onClick={() => setExpanded(!isExpanded)}
          >
            {t(`meetingWorkspace.conversation.${isExpanded ? 'collapse' : 'expand'}`)}
          </Button>
        )}
        {content && (
          <Button
            variant="quiet"
            icon={Copy}
            aria-label={t('meetingWorkspace.conversation.copyResult')}
            onClick={() => void copyAnswer(content)}
          >
            {t('meetingWorkspace.conversation.copy')}
          </Button>
        )}
      </div>
      {isExpanded && (
        <div id={textId}>
          <AnswerText className="result-text" content={content} citations={citations} />
        </div>
      )}
    </section>
  )
}

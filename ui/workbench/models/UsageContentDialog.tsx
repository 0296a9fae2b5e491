/*
 * Loads and shows the text of one call when its dialog opens, since the history is fetched without
 * such texts. The entry's agent, session and timestamp form the query. Closing goes through
 * `onClose`, upon which the list removes the dialog, so the text is dropped and loaded again next
 * time.
 */
import type { TokenUsageEntry } from '#contract/token-usage'
import { useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { WaitingLine } from '../../base/components/Waiting'
import { DialogButton, DialogClose, DialogFooter, ModalDialog } from '../../base/dialogs/ModalDialog'
import { errorWords } from '../../base/host/error-words'
import { callRoute } from '../../base/host/host-api'
import { formatUsageTime } from './TokenUsageRecord'

/** What the model wrote, as the runtime noted it. */
export function UsageContentDialog({ entry, onClose }: { entry: TokenUsageEntry; onClose: () => void }) {
  const { t } = useTranslation('dashboard', { keyPrefix: 'recentTokenHistory' })
  const { t: tCommon } = useTranslation()
  const { agentId, sessionId, timestamp } = entry
  // Undefined means still loading. An empty text is an answer and ends the waiting.
  const [content, setContent] = useState<string>()
  // A failure is put into the same state as words, so it also ends the waiting. The effect depends
  // on the three values and not on `entry`, so an equal entry in a new object causes no second
  // request.
  useEffect(() => {
    callRoute('GET /api/usage/content', { query: { agentId, sessionId, timestamp } }).then(
      answer => setContent(answer.content),
      (error: unknown) => setContent(errorWords(error)),
    )
  }, [agentId, sessionId, timestamp])
  return (
    <ModalDialog
      open
      title={t('contentDialogTitle')}
      description={`${entry.model ?? t('unknownModel')} • ${formatUsageTime(timestamp)}`}
      cardClassName="usage-dialog"
      onEscape={onClose}
      footer={
        <DialogFooter>
          <DialogButton variant="secondary" onClick={onClose}>
            {t('close')}
          </DialogButton>
        </DialogFooter>
      }
    >
      {content === undefined ? (
        <WaitingLine>{tCommon('status.loading')}</WaitingLine>
      ) : (
        // Keys scroll only an element that can have the focus.
        // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex
        <pre className="code" tabIndex={0}>
          {content}
        </pre>
      )}
      <DialogClose onClick={onClose} />
    </ModalDialog>
  )
}

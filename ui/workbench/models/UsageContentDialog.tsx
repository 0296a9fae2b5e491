import type { TokenUsageEntry } from '#contract/token-usage'
import { useTranslation } from 'react-i18next'
import { DialogButton, DialogClose, DialogFooter, ModalDialog } from '../../shell/dialogs/ModalDialog'
import { formatUsageTime } from './TokenUsageRecord'

/** What the model wrote, as the runtime noted it. */
export function UsageContentDialog({ entry, onClose }: { entry: TokenUsageEntry; onClose: () => void }) {
  const { t } = useTranslation('dashboard', { keyPrefix: 'recentTokenHistory' })
  return (
    <ModalDialog
      open
      title={t('contentDialogTitle')}
      description={`${entry.model ?? t('unknownModel')} • ${formatUsageTime(entry.timestamp)}`}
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
      {/* Only what has the keyboard can be scrolled with it. */}
      {/* oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex */}
      <pre className="code" tabIndex={0}>
        {entry.content}
      </pre>
      <DialogClose onClick={onClose} />
    </ModalDialog>
  )
}

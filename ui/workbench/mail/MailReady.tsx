import { RefreshCw, Wrench } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { Button } from '../../base/components/Button'
import { Column } from '../../base/components/Page'
import { CheckResults } from './CheckResults'
import { DependencyPanel } from './DependencyPanel'
import { useMailAssistantStore } from './mail-assistant-store'
import { checkMailbox } from './mailbox-actions'
import { MailTaskForm } from './MailTaskForm'
import type { MailTask } from './use-mail-task'

/** The page once the mailbox is connected: the user chooses a task for the agent. */
export function MailReady({ task, onEdit }: { task: MailTask; onEdit: () => void }) {
  const { t } = useTranslation('mail')
  const { configStatus, dependencyStatus, testingImap, testingSmtp, lastImapTest, lastSmtpTest } =
    useMailAssistantStore()
  const address = configStatus?.config.IMAP_USER ?? t('ready.unknownAddress')
  const hasFailed = [lastImapTest, lastSmtpTest].some(test => test?.success === false)
  const isReady = !hasFailed && dependencyStatus?.installed
  return (
    <Column className="mail-form">
      <DependencyPanel />
      <section className="mail-ready">
        <div className="spacer">
          <h2 className="section-title">{t(isReady ? 'ready.title' : 'ready.notYet')}</h2>
          <p className="muted">{t(isReady ? 'ready.text' : 'ready.mailbox', { address })}</p>
          <CheckResults />
        </div>
        <div className="button-row">
          {hasFailed && (
            <Button
              variant="secondary"
              icon={RefreshCw}
              busy={testingImap || testingSmtp}
              onClick={() => void checkMailbox()}
            >
              {t('packages.checkAgain')}
            </Button>
          )}
          <Button variant="secondary" icon={Wrench} onClick={onEdit}>
            {t('ready.edit')}
          </Button>
        </div>
      </section>
      <MailTaskForm task={task} />
    </Column>
  )
}

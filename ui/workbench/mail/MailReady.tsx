import { Wrench } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { Button } from '../../base/components/Button'
import { Column } from '../../base/components/Page'
import { CheckResults } from './CheckResults'
import { DependencyPanel } from './DependencyPanel'
import { useMailAssistantStore } from './mail-assistant-store'
import { MailTaskForm } from './MailTaskForm'
import type { MailTask } from './use-mail-task'

/** The page once the mailbox is connected: the user chooses a task for the agent. */
export function MailReady({ task, onEdit }: { task: MailTask; onEdit: () => void }) {
  const { t } = useTranslation('mail')
  const address = useMailAssistantStore(state => state.configStatus?.config.IMAP_USER)
  const hasFailed = useMailAssistantStore(({ lastImapTest, lastSmtpTest }) =>
    [lastImapTest, lastSmtpTest].some(test => test?.success === false),
  )
  return (
    <Column className="mail-form">
      <DependencyPanel />
      <section className="mail-ready">
        <div className="spacer">
          <h2 className="section-title">{t(hasFailed ? 'ready.notYet' : 'ready.title')}</h2>
          <p className="muted">{t('ready.text', { address: address ?? t('ready.unknownAddress') })}</p>
          <CheckResults />
        </div>
        <Button variant="secondary" icon={Wrench} onClick={onEdit}>
          {t('ready.edit')}
        </Button>
      </section>
      <MailTaskForm task={task} />
    </Column>
  )
}

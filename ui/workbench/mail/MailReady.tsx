import { Wrench } from 'lucide-react'
import { Button } from '../../base/components/Button'
import { Column } from '../../base/components/Page'
import { CheckResults } from './CheckResults'
import { DependencyPanel } from './DependencyPanel'
import { useMailAssistantStore } from './mail-assistant-store'
import { MailTaskForm } from './MailTaskForm'
import type { MailTask } from './use-mail-task'

/** The page once the mailbox is connected: the user chooses a task for the agent. */
export function MailReady({ task, onEdit }: { task: MailTask; onEdit: () => void }) {
  const address = useMailAssistantStore(state => state.configStatus?.config.IMAP_USER)
  return (
    <Column className="mail-form">
      <DependencyPanel />
      <section className="mail-ready">
        <div className="spacer">
          <h2 className="section-title">邮件助手已就绪</h2>
          <p className="muted">
            当前邮箱：{address ?? '未识别'}，你可以从下面的标准操作开始，也可以直接输入自定义需求。
          </p>
          <CheckResults />
        </div>
        <Button variant="secondary" icon={Wrench} onClick={onEdit}>
          修改配置
        </Button>
      </section>
      <MailTaskForm task={task} />
    </Column>
  )
}

import { ChevronRight, Inbox, Mail, Search, SquarePen, X } from 'lucide-react'
import { useNavigate } from 'react-router'
import { Button, IconButton } from '../../base/components/Button'
import { useMailAssistantStore } from '../mail/mail-assistant-store'
import type { MailTaskKind } from '../mail/mail-prompts'

const ACTIONS = [
  { key: 'compose', icon: SquarePen, label: '新邮件任务' },
  { key: 'check-unread', icon: Mail, label: '查未读' },
  { key: 'search', icon: Search, label: '搜索邮件' },
  { key: 'triage', icon: Inbox, label: '整理收件箱' },
] as const satisfies { key: MailTaskKind; icon: unknown; label: string }[]

/** Ways back to the mail assistant, for a user who has come from there. */
export function MailSessionBanner() {
  const navigate = useNavigate()
  const isActive = useMailAssistantStore(state => state.sessionActive)
  const { setSessionActive } = useMailAssistantStore.getState()
  const open = (query = '') =>
    void navigate(`/mail-assistant${query}`, { state: { returnToMailSession: true } })
  if (!isActive) return null
  return (
    <section className="column card mail-session" lang="zh-CN">
      <h2>邮件助手仍在当前会话中待命</h2>
      <p>你可以继续当前聊天，也可以直接发起下一步邮件操作，不需要重开 session。</p>
      <div className="button-row">
        <Button small variant="soft" onClick={() => open()}>
          返回邮件助手
          <ChevronRight className="icon" />
        </Button>
        {ACTIONS.map(({ key, icon, label }) => (
          <Button key={key} small variant="secondary" icon={icon} onClick={() => open(`?action=${key}`)}>
            {label}
          </Button>
        ))}
      </div>
      <IconButton small icon={X} label="关闭邮件助手快捷操作" onClick={() => setSessionActive(false)} />
    </section>
  )
}

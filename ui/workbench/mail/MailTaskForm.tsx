import { Inbox, Mail, PenLine, Search, Send } from 'lucide-react'
import { useNavigate } from 'react-router'
import { toast } from '../../base/chrome/toast'
import { Button } from '../../base/components/Button'
import { Choices } from '../../base/components/Choices'
import { Field, Input, TextArea } from '../../base/components/Input'
import { PickerField } from '../../base/components/Picker'
import { CHAT_PATH } from '../chat/go-to-chat'
import { useMailAssistantStore } from './mail-assistant-store'
import { buildMailPrompt, type MailForms, type MailTaskKind } from './mail-prompts'
import type { MailTask } from './use-mail-task'

const TASKS = [
  { value: 'compose', icon: PenLine, label: '写邮件', text: '起草并发送一封邮件' },
  { value: 'check-unread', icon: Mail, label: '查未读', text: '快速查看最近的未读邮件' },
  { value: 'search', icon: Search, label: '搜索邮件', text: '按发件人、主题、时间检索' },
  { value: 'triage', icon: Inbox, label: '整理收件箱', text: '提炼重点和待办事项' },
] as const

interface TaskField<Key extends string = string> {
  key: Key
  label: string
  choices?: string[]
  /** The height of a field for several lines of text. */
  rows?: number
  placeholder?: string
}

const LAST_DAYS = ['今天', '最近 3 天', '最近 7 天']
const LAST_WEEKS = ['最近 3 天', '最近 7 天', '最近 30 天']

const FIELDS: { [Kind in MailTaskKind]: TaskField<keyof MailForms[Kind] & string>[] } = {
  compose: [
    { key: 'to', label: '收件人' },
    { key: 'cc', label: '抄送' },
    { key: 'subject', label: '主题' },
    { key: 'tone', label: '语气', choices: ['正式', '简洁', '友好', '催办'] },
    { key: 'bodyPrompt', label: '正文要求', rows: 3 },
  ],
  'check-unread': [
    { key: 'recentRange', label: '时间范围', choices: LAST_DAYS },
    { key: 'limit', label: '最大数量' },
  ],
  search: [
    { key: 'from', label: '发件人' },
    { key: 'subjectKeyword', label: '主题关键词' },
    { key: 'recentRange', label: '时间范围', choices: LAST_WEEKS },
    { key: 'unseenOnly', label: '仅未读', choices: ['是', '否'] },
  ],
  triage: [
    { key: 'recentRange', label: '时间范围', choices: LAST_WEEKS },
    { key: 'goal', label: '整理目标', rows: 3 },
  ],
  custom: [
    {
      key: 'request',
      label: '你的需求',
      rows: 5,
      placeholder: '例如：帮我整理今天老板发来的未读邮件，并提炼出待办事项。',
    },
  ],
}

/** The form of a mail task. It becomes a prompt in the chat's composer, which the user still has to send. */
export function MailTaskForm({ task }: { task: MailTask }) {
  const { kind, forms, choose } = task
  const navigate = useNavigate()
  const hand = () => {
    const complaint = complaintAbout(kind, forms)
    const { configStatus, dependencyStatus, setPendingPrompt } = useMailAssistantStore.getState()
    if (!dependencyStatus?.installed) {
      toast.warning(
        '检测到邮件运行环境还没完全就绪，不过别担心。你可以继续发起任务，也可以稍后点“一键修复依赖”，或者直接让 Kelvane 帮你处理。',
      )
    }
    if (complaint) return void toast.error(complaint)
    const { SMTP_FROM, SMTP_USER, IMAP_USER } = configStatus?.config ?? {}
    setPendingPrompt(buildMailPrompt(kind, forms[kind], SMTP_FROM ?? SMTP_USER ?? IMAP_USER ?? ''))
    void navigate(CHAT_PATH)
  }
  return (
    <>
      <Choices
        label="开始一个邮件任务"
        value={kind === 'custom' ? undefined : kind}
        options={TASKS}
        onChange={choose}
      />
      <form
        className="mail-task"
        onSubmit={event => {
          event.preventDefault()
          hand()
        }}
      >
        <div>
          <h2 className="section-title">开始一个邮件任务</h2>
          <p className="muted">结构化地填写操作信息，随后会把任务转成标准 prompt 带回聊天页。</p>
        </div>
        <div className="field-grid">
          <TaskFields task={task} />
        </div>
        <div className="button-row">
          <Button type="submit" icon={Send}>
            生成并前往聊天
          </Button>
          <Button variant="secondary" onClick={() => choose('custom')}>
            使用自定义需求
          </Button>
        </div>
      </form>
    </>
  )
}

function TaskFields({ task: { kind, forms, change } }: { task: MailTask }) {
  const form: Record<string, string> = forms[kind]
  const fields: TaskField[] = FIELDS[kind]
  return fields.map(({ key, label, choices, rows, placeholder }) => {
    const value = form[key] ?? ''
    const write = (text: string) => change({ [kind]: { ...form, [key]: text } })
    if (choices)
      return (
        <PickerField
          key={key}
          label={label}
          placeholder="请选择"
          value={value}
          options={choices.map(choice => ({ value: choice, label: choice }))}
          onChange={write}
        />
      )
    return (
      <div key={key} className={rows ? 'col-span-2' : undefined}>
        <Field label={label}>
          {rows ? (
            <TextArea
              rows={rows}
              placeholder={placeholder}
              value={value}
              onChange={event => write(event.target.value)}
            />
          ) : (
            <Input value={value} onChange={event => write(event.target.value)} />
          )}
        </Field>
      </div>
    )
  })
}

/** Asks for the fields that are still empty and that the agent can't do without. */
function complaintAbout(kind: MailTaskKind, { compose, custom }: MailForms): string | undefined {
  const isMissing = (...texts: string[]) => texts.some(text => !text.trim())
  if (kind === 'compose' && isMissing(compose.to, compose.subject, compose.bodyPrompt)) {
    return '请至少补充收件人、主题和正文要求'
  }
  if (kind === 'custom' && isMissing(custom.request)) return '请先输入你的邮件处理需求'
  return undefined
}

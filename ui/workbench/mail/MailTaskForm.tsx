import { Inbox, Mail, PenLine, Search, Send } from 'lucide-react'
import { useTranslation } from 'react-i18next'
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
  { value: 'compose', icon: PenLine },
  { value: 'check-unread', icon: Mail },
  { value: 'search', icon: Search },
  { value: 'triage', icon: Inbox },
] as const

/** A field of a task's form. Its label stands in the dictionary, below `mail:fields`. */
interface TaskField<Key extends string = string> {
  key: Key
  /** Keys below `mail:choices`. */
  choices?: string[]
  /** The height of a field for several lines of text. */
  rows?: number
  /** The key of an example, below `mail:fields`. */
  example?: string
}

const LAST_DAYS = ['today', 'days3', 'days7']
const LAST_WEEKS = ['days3', 'days7', 'days30']

const FIELDS: { [Kind in MailTaskKind]: TaskField<keyof MailForms[Kind] & string>[] } = {
  compose: [
    { key: 'to' },
    { key: 'cc' },
    { key: 'subject' },
    { key: 'tone', choices: ['formal', 'concise', 'friendly', 'urging'] },
    { key: 'bodyPrompt', rows: 3 },
  ],
  'check-unread': [{ key: 'recentRange', choices: LAST_DAYS }, { key: 'limit' }],
  search: [
    { key: 'from' },
    { key: 'subjectKeyword' },
    { key: 'recentRange', choices: LAST_WEEKS },
    { key: 'unseenOnly', choices: ['yes', 'no'] },
  ],
  triage: [
    { key: 'recentRange', choices: LAST_WEEKS },
    { key: 'goal', rows: 3 },
  ],
  custom: [{ key: 'request', rows: 5, example: 'requestExample' }],
}

/** The form of a mail task. It becomes a prompt in the chat's composer, which the user still has to send. */
export function MailTaskForm({ task }: { task: MailTask }) {
  const { t } = useTranslation('mail')
  const { kind, forms, choose } = task
  const navigate = useNavigate()
  const hand = () => {
    const complaint = complaintAbout(kind, forms)
    const { configStatus, dependencyStatus, setPendingPrompt } = useMailAssistantStore.getState()
    if (!dependencyStatus?.installed) {
      toast.warning(t('tasks.packagesMissing'))
    }
    if (complaint) return void toast.error(t(complaint))
    const { SMTP_FROM, SMTP_USER, IMAP_USER } = configStatus?.config ?? {}
    setPendingPrompt(buildMailPrompt(kind, forms[kind], SMTP_FROM ?? SMTP_USER ?? IMAP_USER ?? ''))
    void navigate(CHAT_PATH)
  }
  return (
    <>
      <Choices
        label={t('tasks.title')}
        value={kind === 'custom' ? undefined : kind}
        options={TASKS.map(({ value, icon }) => ({
          value,
          icon,
          label: t(`tasks.${value}.label`),
          text: t(`tasks.${value}.text`),
        }))}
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
          <h2 className="section-title">{t('tasks.title')}</h2>
          <p className="muted">{t('tasks.subtitle')}</p>
        </div>
        <div className="field-grid">
          <TaskFields task={task} />
        </div>
        <div className="button-row">
          <Button type="submit" icon={Send}>
            {t('tasks.toChat')}
          </Button>
          <Button variant="secondary" onClick={() => choose('custom')}>
            {t('tasks.own')}
          </Button>
        </div>
      </form>
    </>
  )
}

function TaskFields({ task: { kind, forms, change } }: { task: MailTask }) {
  const { t } = useTranslation('mail')
  const form: Record<string, string> = forms[kind]
  const fields: TaskField[] = FIELDS[kind]
  return fields.map(({ key, choices, rows, example }) => {
    const label = t(`fields.${key}`)
    const value = form[key] ?? ''
    const write = (text: string) => change({ [kind]: { ...form, [key]: text } })
    if (choices)
      return (
        <PickerField
          key={key}
          label={label}
          placeholder={t('choose')}
          value={value}
          options={choices.map(choice => ({ value: choice, label: t(`choices.${choice}`) }))}
          onChange={write}
        />
      )
    return (
      <div key={key} className={rows ? 'col-span-2' : undefined}>
        <Field label={label}>
          {rows ? (
            <TextArea
              rows={rows}
              placeholder={example && t(`fields.${example}`)}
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

/** The key of a text that asks for fields which are still empty and which the agent can't do without. */
function complaintAbout(kind: MailTaskKind, { compose, custom }: MailForms) {
  const isMissing = (...texts: string[]) => texts.some(text => !text.trim())
  if (kind === 'compose' && isMissing(compose.to, compose.subject, compose.bodyPrompt)) {
    return 'tasks.missingMail'
  }
  if (kind === 'custom' && isMissing(custom.request)) return 'tasks.missingRequest'
  return undefined
}

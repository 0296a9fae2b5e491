import { ChevronDown } from 'lucide-react'
import type { ComponentProps } from 'react'
import { Field, Input } from '../../base/components/Input'
import { PickerField } from '../../base/components/Picker'
import type { MailboxForm } from './mailbox-form'

const YES_NO = ['true', 'false'].map(value => ({ value, label: value }))

/** The mail servers' settings, folded up: choosing a provider fills them in, and most people never change them. */
export function ServerSettings({
  form,
  bind,
  onChange,
}: {
  form: MailboxForm
  /** The props with which an input shows and changes a setting. */
  bind: (key: keyof MailboxForm) => Pick<ComponentProps<'input'>, 'value' | 'onChange'>
  onChange: (changes: Partial<MailboxForm>) => void
}) {
  const text = (label: string, key: keyof MailboxForm, placeholder?: string) => (
    <Field label={label}>
      <Input placeholder={placeholder} {...bind(key)} />
    </Field>
  )
  const yesNo = (label: string, key: keyof MailboxForm) => (
    <PickerField
      label={label}
      placeholder="请选择"
      value={form[key]}
      options={YES_NO}
      onChange={value => onChange({ [key]: value })}
    />
  )
  return (
    <details className="disclosure">
      <summary>
        高级服务器设置
        <span className="field-hint">
          Host、端口、TLS 和默认箱体会按服务商自动填好，通常不用改；只有遇到企业邮箱或自定义域名时再展开调整。
        </span>
        <ChevronDown className="icon" />
      </summary>
      <div className="field-grid">
        {text('IMAP Host', 'imapHost')}
        {text('IMAP Port', 'imapPort')}
        {text('SMTP Host', 'smtpHost')}
        {text('SMTP Port', 'smtpPort')}
        {yesNo('IMAP TLS', 'imapTls')}
        {yesNo('SMTP Secure', 'smtpSecure')}
        {text('默认收件箱', 'imapMailbox')}
        {text('默认发件人', 'smtpFrom', '默认使用邮箱地址')}
        {yesNo('IMAP Reject Unauthorized', 'imapRejectUnauthorized')}
        {yesNo('SMTP Reject Unauthorized', 'smtpRejectUnauthorized')}
      </div>
    </details>
  )
}

import { ChevronDown } from 'lucide-react'
import type { ComponentProps } from 'react'
import { useTranslation } from 'react-i18next'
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
  const { t } = useTranslation('mail')
  const text = (label: string, key: keyof MailboxForm, placeholder?: string) => (
    <Field label={label}>
      <Input placeholder={placeholder} {...bind(key)} />
    </Field>
  )
  const yesNo = (label: string, key: keyof MailboxForm) => (
    <PickerField
      label={label}
      placeholder={t('choose')}
      value={form[key]}
      options={YES_NO}
      onChange={value => onChange({ [key]: value })}
    />
  )
  return (
    <details className="disclosure">
      <summary>
        {t('server.title')}
        <span className="field-hint">{t('server.hint')}</span>
        <ChevronDown className="icon" />
      </summary>
      <div className="field-grid">
        {text('IMAP Host', 'imapHost')}
        {text('IMAP Port', 'imapPort')}
        {text('SMTP Host', 'smtpHost')}
        {text('SMTP Port', 'smtpPort')}
        {yesNo('IMAP TLS', 'imapTls')}
        {yesNo('SMTP Secure', 'smtpSecure')}
        {text(t('server.inbox'), 'imapMailbox')}
        {text(t('server.sender'), 'smtpFrom', t('server.senderPlaceholder'))}
        {yesNo('IMAP Reject Unauthorized', 'imapRejectUnauthorized')}
        {yesNo('SMTP Reject Unauthorized', 'smtpRejectUnauthorized')}
      </div>
    </details>
  )
}

import { ChevronDown } from 'lucide-react'
import type { ComponentProps } from 'react'
import { useTranslation } from 'react-i18next'
import { Field, Input } from '../../base/components/Input'
import { PickerField } from '../../base/components/Picker'
import { halfWidth } from '../../base/components/tidy-words'
import type { MailboxForm } from './mailbox-form'

const YES_NO = ['true', 'false'].map(value => ({ value, label: value }))

/** The mail servers' settings, folded up: choosing a provider fills them in, and most people never change them. */
export function ServerSettings({
  form,
  bind,
  onChange,
}: {
  form: MailboxForm
  /** The props with which an input shows and changes a setting. `tidy`: what it keeps of what was typed. */
  bind: (key: keyof MailboxForm, tidy?: (typed: string) => string) => ComponentProps<'input'>
  onChange: (changes: Partial<MailboxForm>) => void
}) {
  const { t } = useTranslation('mail')
  const address = (label: string, key: keyof MailboxForm) => (
    <Field label={label}>
      <Input {...bind(key, halfWidth)} />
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
        {address('IMAP Host', 'imapHost')}
        {address('IMAP Port', 'imapPort')}
        {address('SMTP Host', 'smtpHost')}
        {address('SMTP Port', 'smtpPort')}
        {yesNo('IMAP TLS', 'imapTls')}
        {yesNo('SMTP Secure', 'smtpSecure')}
        <Field label={t('server.inbox')}>
          <Input {...bind('imapMailbox')} />
        </Field>
        <Field label={t('server.sender')}>
          {/* May hold a name, in which a "（" of ASCII would begin a comment and a "，" another address. */}
          <Input placeholder={t('server.senderPlaceholder')} {...bind('smtpFrom')} />
        </Field>
        {yesNo('IMAP Reject Unauthorized', 'imapRejectUnauthorized')}
        {yesNo('SMTP Reject Unauthorized', 'smtpRejectUnauthorized')}
      </div>
    </details>
  )
}

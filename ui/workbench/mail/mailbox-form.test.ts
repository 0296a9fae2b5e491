import type { MailConfigStatus } from '#contract/mail-assistant'
import { expect, test } from 'vitest'
import { changesWithEmail, changesWithProvider, formOf, updateOf, type MailboxForm } from './mailbox-form'

const nothing: MailConfigStatus = {
  success: true,
  configured: false,
  provider: 'custom',
  config: { IMAP_PASS_CONFIGURED: false, SMTP_PASS_CONFIGURED: false },
}

test('the hosts of an unknown provider follow the address that is typed, until the user writes others', () => {
  let form: MailboxForm = { ...formOf(nothing), ...changesWithProvider('custom', '') }
  const type = (email: string) => {
    for (let end = 1; end <= email.length; end++)
      form = { ...form, ...changesWithEmail(email.slice(0, end), form) }
  }
  type('ines@velmar.example')
  expect(form).toMatchObject({ imapHost: 'imap.velmar.example', smtpHost: 'smtp.velmar.example' })
  form = { ...form, imapHost: 'mail.velmar.example' }
  type('ines@velmar.test')
  expect(form).toMatchObject({ imapHost: 'mail.velmar.example', smtpHost: 'smtp.velmar.test' })
})

test('choosing a provider sets its servers and drops the passwords; one code then serves as both', () => {
  const before = { ...formOf(nothing), email: 'ines@qq.com', imapPass: 'old', smtpPass: 'old' }
  expect(before.provider).toBe('gmail')
  const form = { ...before, ...changesWithProvider('qq', before.email) }
  expect(updateOf(form)).toMatchObject({ config: { IMAP_PASS: '', SMTP_PASS: '' } })
  expect(updateOf({ ...form, authCode: ' code ' })).toMatchObject({
    provider: 'qq',
    config: {
      IMAP_HOST: 'imap.qq.com',
      IMAP_PASS: 'code',
      SMTP_HOST: 'smtp.qq.com',
      SMTP_PASS: 'code',
      SMTP_FROM: 'ines@qq.com',
    },
  })
})

test('the sender changes with the address, unless the user sends from another one', () => {
  const stored = (SMTP_FROM: string) =>
    formOf({ ...nothing, config: { ...nothing.config, IMAP_HOST: 'h', IMAP_USER: 'a@b.test', SMTP_FROM } })
  const moved = (form: MailboxForm) => updateOf({ ...form, email: 'c@d.test' }).config.SMTP_FROM
  expect(moved(stored('a@b.test'))).toBe('c@d.test')
  expect(moved(stored('team@b.test'))).toBe('team@b.test')
})

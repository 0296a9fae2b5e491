/*
 * Follows the form's values from the stored settings through the user's changes to the update that
 * is sent. `formOf` fills in the form, the `changesWith` functions give partial forms to be spread
 * over it, and `updateOf` compares the outcome with the same stored settings. The last test does
 * this for one mailbox with many small changes, each with the exact settings expected in the
 * update.
 */
import type { MailConfigStatus, MailSettings } from '#contract/mail-assistant'
import { expect, test } from 'vitest'
import { changesWithEmail, changesWithProvider, formOf, updateOf, type MailboxForm } from './mailbox-form'

/**
 * Names a provider but no hosts, which `formOf` takes as nothing stored yet: the form then starts
 * with Gmail.
 */
const nothing: MailConfigStatus = {
  success: true,
  configured: false,
  provider: 'custom',
  config: { IMAP_PASS_CONFIGURED: false, SMTP_PASS_CONFIGURED: false },
}

test('the hosts of an unknown provider follow the address that is typed, until the user writes others', () => {
  // Choosing `custom` with no address empties both hosts. Only an empty or guessed host follows
  // the address, so Gmail's would have stayed.
  let form: MailboxForm = { ...formOf(nothing), ...changesWithProvider('custom', '') }
  // Types one character at a time, as each step compares the hosts with the guess from the step
  // before. Up to `ines@velmar` there is no dot in the domain and the hosts stay empty; from
  // `ines@velmar.` on they follow.
  const type = (email: string) => {
    for (let end = 1; end <= email.length; end++)
      form = { ...form, ...changesWithEmail(email.slice(0, end), form) }
  }
  type('ines@velmar.example')
  expect(form).toMatchObject({ imapHost: 'imap.velmar.example', smtpHost: 'smtp.velmar.example' })
  form = { ...form, imapHost: 'mail.velmar.example' }
  // Typing starts over at `i`, which empties the SMTP host, as it still equals the old guess. The
  // IMAP host no longer does, so it stays.
  type('ines@velmar.test')
  expect(form).toMatchObject({ imapHost: 'mail.velmar.example', smtpHost: 'smtp.velmar.test' })
})

test('choosing a provider sets its servers and drops the passwords; one code then serves as both', () => {
  const before = { ...formOf(nothing), email: 'ines@qq.com', imapPass: 'old', smtpPass: 'old' }
  expect(before.provider).toBe('gmail')
  const form = { ...before, ...changesWithProvider('qq', before.email) }
  // The old passwords are emptied by the choice, and an empty value equals a setting that isn't
  // stored, so neither is sent.
  expect(Object.keys(updateOf(form, nothing).config)).not.toContain('IMAP_PASS')
  expect(updateOf({ ...form, authCode: ' code ' }, nothing)).toMatchObject({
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

/** A mailbox whose mail is sent through a relay, with a login of its own. */
const relayed: MailConfigStatus['config'] = {
  ...nothing.config,
  IMAP_HOST: 'imap.velmar.test',
  IMAP_PORT: '993',
  IMAP_USER: 'ines@velmar.test',
  IMAP_TLS: 'true',
  IMAP_REJECT_UNAUTHORIZED: 'true',
  IMAP_MAILBOX: 'Work',
  SMTP_HOST: 'relay.test',
  SMTP_PORT: '587',
  SMTP_USER: 'key-7',
  SMTP_FROM: 'ines@velmar.test',
  SMTP_SECURE: 'false',
  SMTP_REJECT_UNAUTHORIZED: 'true',
}

// Each row gives a name, the changes in the form, the settings expected in the update and, where
// needed, stored settings that differ from `relayed`. The login `key-7` stays only while the SMTP
// host is the relay: with `other.test` the mailbox's address takes its place. A new password takes
// its host and login along even if these are unchanged. A missing `IMAP_MAILBOX` is sent although
// nobody touched it, because the form fills in `INBOX`.
test.each<[string, Partial<MailboxForm>, MailSettings, Partial<typeof relayed>?]>([
  ['nothing', {}, {}],
  ['the address', { email: 'i@velmar.test' }, { IMAP_USER: 'i@velmar.test', SMTP_FROM: 'i@velmar.test' }],
  ['the address, with another sender', { email: 'i' }, { IMAP_USER: 'i' }, { SMTP_FROM: 'team@velmar.test' }],
  [
    'the address, with one login for both servers',
    { email: 'i' },
    { IMAP_USER: 'i', SMTP_USER: 'i', SMTP_FROM: 'i' },
    { SMTP_USER: 'ines@velmar.test' },
  ],
  ['the relay', { smtpHost: 'other.test' }, { SMTP_HOST: 'other.test', SMTP_USER: 'ines@velmar.test' }],
  [
    'the relay’s password',
    { smtpPass: 'p' },
    { SMTP_HOST: 'relay.test', SMTP_USER: 'key-7', SMTP_PASS: 'p' },
  ],
  ['nothing, with a setting missing', {}, { IMAP_MAILBOX: 'INBOX' }, { IMAP_MAILBOX: undefined }],
])('a form in which somebody changes %s sends only what belongs to it', (_, changed, sent, others = {}) => {
  const status = { ...nothing, config: { ...relayed, ...others } }
  expect(updateOf({ ...formOf(status), ...changed }, status).config).toEqual(sent)
})

import {
  isSameMailServer,
  MAIL_ASSISTANT_KEYS,
  mailProviderAddresses,
  type MailConfigStatus,
  type MailConfigUpdate,
  type MailKey,
  type MailProviderId,
  type MailSettings,
} from '#contract/mail-assistant'
import { findMailboxPreset } from './mailbox-presets'

/** The mailbox's settings as the user sees them. */
export interface MailboxForm {
  provider: MailProviderId
  email: string
  /** Takes the place of both passwords, if the provider has one code for receiving and sending. */
  authCode: string
  imapHost: string
  imapPort: string
  imapTls: string
  imapRejectUnauthorized: string
  imapMailbox: string
  imapPass: string
  smtpHost: string
  smtpPort: string
  smtpSecure: string
  smtpRejectUnauthorized: string
  smtpPass: string
  /** Empty if mail is sent from the mailbox's own address. */
  smtpFrom: string
}

const NO_PASSWORDS = { authCode: '', imapPass: '', smtpPass: '' }

/** The stored settings. Missing ones get the values that suit the provider. */
export function formOf(status: MailConfigStatus | undefined): MailboxForm {
  const config = status?.config
  const provider = config?.IMAP_HOST || config?.SMTP_HOST ? (status?.provider ?? 'custom') : 'gmail'
  const server = serverSettings(provider)
  const email = config?.IMAP_USER ?? config?.SMTP_USER ?? ''
  return {
    provider,
    email,
    ...NO_PASSWORDS,
    imapHost: config?.IMAP_HOST ?? server.imapHost,
    imapPort: config?.IMAP_PORT ?? server.imapPort,
    imapTls: config?.IMAP_TLS ?? server.imapTls,
    imapRejectUnauthorized: config?.IMAP_REJECT_UNAUTHORIZED ?? 'true',
    imapMailbox: config?.IMAP_MAILBOX ?? 'INBOX',
    smtpHost: config?.SMTP_HOST ?? server.smtpHost,
    smtpPort: config?.SMTP_PORT ?? server.smtpPort,
    smtpSecure: config?.SMTP_SECURE ?? server.smtpSecure,
    smtpRejectUnauthorized: config?.SMTP_REJECT_UNAUTHORIZED ?? 'true',
    smtpFrom: config?.SMTP_FROM && config.SMTP_FROM !== email ? config.SMTP_FROM : '',
  }
}

/** What changes in the form when the user chooses another provider. */
export function changesWithProvider(provider: MailProviderId, email: string): Partial<MailboxForm> {
  return {
    provider,
    ...NO_PASSWORDS,
    ...serverSettings(provider),
    ...(provider === 'custom' && hostsFromEmail(email)),
  }
}

/** What changes in the form when the user types an address. Hosts guessed from it follow, until the user writes others. */
export function changesWithEmail(email: string, form: MailboxForm): Partial<MailboxForm> {
  if (form.provider !== 'custom') return { email }
  const before = hostsFromEmail(form.email)
  const { imapHost, smtpHost } = hostsFromEmail(email)
  return {
    email,
    ...(['', before.imapHost].includes(form.imapHost) && { imapHost }),
    ...(['', before.smtpHost].includes(form.smtpHost) && { smtpHost }),
  }
}

/**
 * What differs from the settings that have filled in the form: others may have been changed by hand meanwhile. A new
 * password goes along with its server and login.
 */
export function updateOf(form: MailboxForm, status: MailConfigStatus | undefined): MailConfigUpdate {
  const code = findMailboxPreset(form.provider).hasAuthCode ? form.authCode.trim() : ''
  const stored: MailSettings = status?.config ?? {}
  // A server that only sends mail may know the user by a name that the form doesn't show.
  const hasOwnLogin =
    stored.SMTP_USER !== formOf(status).email && isSameMailServer(form.smtpHost, stored.SMTP_HOST)
  const config = {
    IMAP_HOST: form.imapHost,
    IMAP_PORT: form.imapPort,
    IMAP_USER: form.email,
    IMAP_PASS: code || form.imapPass,
    IMAP_TLS: form.imapTls,
    IMAP_REJECT_UNAUTHORIZED: form.imapRejectUnauthorized,
    IMAP_MAILBOX: form.imapMailbox,
    SMTP_HOST: form.smtpHost,
    SMTP_PORT: form.smtpPort,
    SMTP_USER: (hasOwnLogin && stored.SMTP_USER) || form.email,
    SMTP_PASS: code || form.smtpPass,
    SMTP_FROM: form.smtpFrom || form.email,
    SMTP_SECURE: form.smtpSecure,
    SMTP_REJECT_UNAUTHORIZED: form.smtpRejectUnauthorized,
  } satisfies Record<MailKey, string>
  const sent = new Set(MAIL_ASSISTANT_KEYS.filter(key => config[key] !== (stored[key] ?? '')))
  if (config.IMAP_PASS) sent.add('IMAP_HOST').add('IMAP_USER')
  if (config.SMTP_PASS) sent.add('SMTP_HOST').add('SMTP_USER')
  return {
    provider: form.provider,
    config: Object.fromEntries([...sent].map(key => [key, config[key]])),
  }
}

function serverSettings(provider: MailProviderId) {
  const { imapHost, smtpHost } = mailProviderAddresses(provider)
  const { smtpPort, smtpSecure } = findMailboxPreset(provider)
  return { imapHost, imapPort: '993', imapTls: 'true', smtpHost, smtpPort, smtpSecure }
}

function hostsFromEmail(email: string): { imapHost: string; smtpHost: string } {
  const domain = email.toLowerCase().split('@')[1]?.trim()
  return domain?.includes('.')
    ? { imapHost: `imap.${domain}`, smtpHost: `smtp.${domain}` }
    : { imapHost: '', smtpHost: '' }
}

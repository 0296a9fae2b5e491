import { MAIL_PROVIDER_ADDRESSES } from './build-settings'

/** The skill with which agents read and send mail. */
export const MAIL_SKILL_SLUG = 'imap-smtp-email'

/** The names of the skill's settings. Their values are strings, also numbers ("993") and switches ("true"). */
export const MAIL_ASSISTANT_KEYS = [
  'IMAP_HOST',
  'IMAP_PORT',
  'IMAP_USER',
  'IMAP_PASS',
  'IMAP_TLS',
  'IMAP_REJECT_UNAUTHORIZED',
  'IMAP_MAILBOX',
  'SMTP_HOST',
  'SMTP_PORT',
  'SMTP_USER',
  'SMTP_PASS',
  'SMTP_FROM',
  'SMTP_SECURE',
  'SMTP_REJECT_UNAUTHORIZED',
] as const

export type MailKey = (typeof MAIL_ASSISTANT_KEYS)[number]
export type MailSettings = Partial<Record<MailKey, string>>

export type MailProviderId = keyof typeof MAIL_PROVIDER_ADDRESSES | 'custom'

/** The settings as a page gets them: without the passwords, which never leave the service process. */
type MailConfigView = Omit<MailSettings, 'IMAP_PASS' | 'SMTP_PASS'> & {
  IMAP_PASS_CONFIGURED: boolean
  SMTP_PASS_CONFIGURED: boolean
}

export interface MailConfigStatus {
  success: true
  /** All settings that the skill needs are there. */
  configured: boolean
  provider: MailProviderId
  config: MailConfigView
}

/**
 * New settings from the form; others stay as they are. A password that is blank or missing keeps the stored one, unless
 * the server has changed too: a stored password is never sent to another server. Any other blank setting is removed.
 */
export interface MailConfigUpdate {
  provider: MailProviderId
  config: MailSettings
}

export const isSameMailServer = (one = '', other = ''): boolean =>
  one.trim().toLowerCase() === other.trim().toLowerCase()

/** Whether the packages that the skill's scripts need are installed. `message` is shown to the user. */
export type MailDependencyStatus =
  | {
      success: true
      installed: boolean
      installDir: string
      requiredPackages: string[]
      missingPackages: string[]
      message: string
    }
  | { success: false; installed: false; message: string; error: string }

export type MailTestResult =
  | { success: true; message: string; output?: unknown }
  | { success: false; message: string; error: string }

/** The addresses of a mail provider. They are empty for "custom", whose servers the user types in. */
export function mailProviderAddresses(id: MailProviderId) {
  const [imapHost = '', smtpHost = '', webMail = '', help = ''] =
    id === 'custom' ? [] : MAIL_PROVIDER_ADDRESSES[id].split(' ')
  return { imapHost, smtpHost, webMail, help }
}

export const MAIL_PROVIDER_IDS: readonly MailProviderId[] = ['gmail', 'outlook', 'qq', '163', '126', 'custom']

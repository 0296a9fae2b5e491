import { MAIL_PROVIDER_ADDRESSES } from './build-settings'

/** The skill by which agents read and send mail. */
export const MAIL_SKILL_SLUG = 'imap-smtp-email'

/** The skill's settings, all of them texts: "993", "true". */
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

/** Passwords never leave the service process again. */
type MailConfigView = Omit<MailSettings, 'IMAP_PASS' | 'SMTP_PASS'> & {
  IMAP_PASS_CONFIGURED: boolean
  SMTP_PASS_CONFIGURED: boolean
}

export interface MailConfigStatus {
  success: true
  /** Nothing is missing that the skill needs. */
  configured: boolean
  provider: MailProviderId
  config: MailConfigView
}

/**
 * A blank password keeps the stored one, unless its server is another now: it would be shown to strangers. Any other
 * blank text removes its key.
 */
export interface MailConfigUpdate {
  provider: MailProviderId
  config: MailSettings
}

export const isSameMailServer = (one = '', other = ''): boolean =>
  one.trim().toLowerCase() === other.trim().toLowerCase()

/** The packages that the skill's scripts need. `message` is for the user, as is that of a check. */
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

/** What is known of a mail provider. "custom" has nothing. */
export function mailProviderAddresses(id: MailProviderId) {
  const [imapHost = '', smtpHost = '', webMail = '', help = ''] =
    id === 'custom' ? [] : MAIL_PROVIDER_ADDRESSES[id].split(' ')
  return { imapHost, smtpHost, webMail, help }
}

export const MAIL_PROVIDER_IDS: readonly MailProviderId[] = ['gmail', 'outlook', 'qq', '163', '126', 'custom']

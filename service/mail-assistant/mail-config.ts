import {
  isSameMailServer,
  MAIL_ASSISTANT_KEYS,
  MAIL_PROVIDER_IDS,
  mailProviderAddresses,
  type MailConfigStatus,
  type MailKey,
  type MailProviderId,
  type MailSettings,
} from '#contract/mail-assistant'
import { isJsonObject } from '../core/json-object'
import { logger } from '../core/logger'
import { editWorkspaceEnv, readWorkspaceEnv } from '../runtime-files/workspace-env'
import { equipMailSkill, MAIL_ASSISTANT_BLOCK, offerMailSkill } from './equip-mail-skill'

const NEEDED: readonly MailKey[] = [
  'IMAP_HOST',
  'IMAP_PORT',
  'IMAP_USER',
  'IMAP_PASS',
  'SMTP_HOST',
  'SMTP_PORT',
  'SMTP_USER',
  'SMTP_PASS',
]

export async function getMailAssistantConfig(): Promise<MailConfigStatus> {
  // The settings may have been changed by hand, or the skill updated.
  await equipMailSkill().catch((error: unknown) => logger.warn('Failed to equip the mail skill:', error))
  return statusOf(await readWorkspaceEnv(MAIL_ASSISTANT_BLOCK))
}

/** Fields that the request leaves out stay as they are. A blank password keeps the stored one for the same server. */
export async function saveMailAssistantConfig(provider: unknown, config: unknown): Promise<MailConfigStatus> {
  const sent = readSettings(config)
  const saved = await editWorkspaceEnv(MAIL_ASSISTANT_BLOCK, stored => {
    const merged = { ...stored, ...sent }
    for (const protocol of ['IMAP', 'SMTP'] as const) {
      if (sent[`${protocol}_PASS`]?.trim()) continue
      const isKept = isSameMailServer(merged[`${protocol}_HOST`], stored[`${protocol}_HOST`])
      merged[`${protocol}_PASS`] = isKept ? stored[`${protocol}_PASS`] : undefined
    }
    return merged
  })
  await equipMailSkill({ isSaved: true })
  // Not awaited: the runtime's doctor may hold its configuration for minutes.
  offerMailSkill().catch((error: unknown) => logger.error('Failed to offer the mail skill to agents:', error))
  const chosen = MAIL_PROVIDER_IDS.find(id => id === provider)
  return { ...statusOf(saved), ...(chosen && { provider: chosen }) }
}

function readSettings(config: unknown): MailSettings {
  const fields = isJsonObject(config) ? config : {}
  const texts = MAIL_ASSISTANT_KEYS.filter(key => typeof fields[key] === 'string')
  return Object.fromEntries(texts.map(key => [key, fields[key]]))
}

function statusOf(settings: MailSettings): MailConfigStatus {
  const { IMAP_PASS, SMTP_PASS, ...shown } = settings
  return {
    success: true,
    configured: NEEDED.every(key => settings[key]),
    provider: detectProvider(settings),
    config: { ...shown, IMAP_PASS_CONFIGURED: Boolean(IMAP_PASS), SMTP_PASS_CONFIGURED: Boolean(SMTP_PASS) },
  }
}

/** The provider isn't stored: it is recognised by its two hosts. */
function detectProvider({ IMAP_HOST = '', SMTP_HOST = '' }: MailSettings): MailProviderId {
  const found = MAIL_PROVIDER_IDS.find(id => {
    const { imapHost, smtpHost } = mailProviderAddresses(id)
    return imapHost && imapHost === IMAP_HOST.toLowerCase() && smtpHost === SMTP_HOST.toLowerCase()
  })
  return found ?? 'custom'
}

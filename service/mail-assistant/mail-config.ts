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
import { editWorkspaceEnv, readWorkspaceEnv, type WorkspaceEnvBlock } from '../runtime-files/workspace-env'

const MAIL_ASSISTANT_BLOCK: WorkspaceEnvBlock<MailKey> = {
  start: '# >>> TernWick Mail Assistant >>>',
  end: '# <<< TernWick Mail Assistant <<<',
  comment: '# 邮件助手配置（由 Kelvane 维护）',
  keys: MAIL_ASSISTANT_KEYS,
}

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

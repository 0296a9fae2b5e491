import { lookUpChannel } from '#contract/messaging-channels'
import { findObject, ownValue, textFieldsOf, trimmedText, type JsonObject } from '../core/json-object'
import { CHANNEL_FACTS } from './channel-facts'

/** Settings of a new Discord bot: it answers only on its server, and only when somebody addresses it. */
const DISCORD_DEFAULTS = {
  groupPolicy: 'allowlist',
  dm: { enabled: false },
  retry: { attempts: 3, minDelayMs: 500, maxDelayMs: 30_000, jitter: 0.1 },
}

const ANYBODY = '*'

/** The settings that a form changes in the stored account. Empty when the form says the same as the account. */
export function transformChannelConfig(
  channelType: string,
  incoming: JsonObject,
  existing: JsonObject,
): JsonObject {
  const changed = Object.entries(incoming).filter(
    ([key, value]) => key !== '__proto__' && value != null && !isSameText(value, ownValue(existing, key)),
  )
  const fields = Object.fromEntries(changed)
  const { credential, isOpenToAll } = lookUpChannel(CHANNEL_FACTS, channelType) ?? {}
  if (credential && credential.field in fields) fields[credential.field] = trimmed(fields[credential.field])
  if (channelType === 'discord') return discordFields(fields, existing)
  if (channelType === 'telegram') return telegramFields(fields)
  return isOpenToAll ? withSenders(fields, existing) : fields
}

/** The fields of the form, filled in from the stored account. */
export function extractFormValues(channelType: string, account: JsonObject): Record<string, string> {
  if (channelType === 'discord') {
    const [guildId] = Object.keys(findObject(account, 'guilds') ?? {})
    const channels = guildId === undefined ? {} : findObject(account, 'guilds', guildId, 'channels')
    const channelId = Object.keys(channels ?? {}).find(id => id !== ANYBODY)
    return textFieldsOf({ token: account.token, guildId, channelId })
  }
  const { enabled: _switch, ...fields } = account
  const values = textFieldsOf(fields)
  if (channelType === 'telegram' && Array.isArray(account.allowFrom)) {
    return { allowedUsers: account.allowFrom.join(', '), ...values }
  }
  return values
}

export function assertNoDuplicateCredential(
  channelType: string,
  incoming: JsonObject,
  accounts: JsonObject,
  accountId: string,
): void {
  const { credential } = lookUpChannel(CHANNEL_FACTS, channelType) ?? {}
  const value = credential && trimmedText(ownValue(incoming, credential.field))
  if (!value) return
  const { field, isSecret } = credential
  const other = Object.keys(accounts).find(
    id => id !== accountId && trimmedText(findObject(accounts, id)?.[field]) === value,
  )
  if (other === undefined) return
  const bot = isSecret ? field : `${field}: ${value}`
  throw new Error(
    `The ${channelType} bot (${bot}) is already bound to another agent (account: ${other}). Each agent must use a unique bot.`,
  )
}

/**
 * The form has room for one server with one channel. A longer list in the account stays until the user changes
 * these fields.
 */
function discordFields({ guildId, channelId, ...fields }: JsonObject, existing: JsonObject): JsonObject {
  const shown = extractFormValues('discord', existing)
  const guild = trimmedText(guildId)
  const channel = trimmedText(channelId) || ANYBODY
  const defaults = Object.entries(DISCORD_DEFAULTS).filter(([key]) => !(key in existing))
  const account = { ...Object.fromEntries(defaults), ...fields }
  if (!guild || (guild === shown.guildId && channel === (shown.channelId ?? ANYBODY))) return account
  const channels = { [channel]: { allow: true, requireMention: true } }
  const rules = { users: [ANYBODY], requireMention: true, ...findObject(existing, 'guilds', guild), channels }
  return { ...account, guilds: { [guild]: rules } }
}

function telegramFields({ allowedUsers, ...fields }: JsonObject): JsonObject {
  const users = typeof allowedUsers === 'string' ? allowedUsers.split(',') : []
  const allowFrom = users.map(user => user.trim()).filter(Boolean)
  return allowFrom.length > 0 ? { ...fields, allowFrom } : fields
}

/**
 * Opens a new bot to everybody. Once the account says who may write, only an explicit change opens it further: a
 * bot runs commands on this computer.
 */
function withSenders(fields: JsonObject, existing: JsonObject): JsonObject {
  const { dmPolicy, allowFrom } = { ...existing, ...fields }
  if (dmPolicy === undefined && allowFrom === undefined) {
    return { ...fields, dmPolicy: 'open', allowFrom: [ANYBODY] }
  }
  const opens = fields.dmPolicy === 'open'
  if (!opens && fields.allowFrom === undefined) return fields
  const senders = [allowFrom ?? []].flat()
  return { ...fields, allowFrom: opens && !senders.includes(ANYBODY) ? [...senders, ANYBODY] : senders }
}

const trimmed = (value: unknown): unknown => (typeof value === 'string' ? value.trim() : value)

/**
 * Whether a form's value says the same as the stored text. Surrounding blanks are ignored, and 7 is the same as
 * "7".
 */
function isSameText(value: unknown, stored: unknown): boolean {
  const isPlain = typeof value === 'number' || typeof value === 'boolean'
  return typeof stored === 'string' && (isPlain ? `${value}` : trimmed(value)) === stored
}

import { lookUpChannel } from '#contract/messaging-channels'
import { reasonText } from '#contract/reasons'
import { findObject, ownValue, textFieldsOf, trimmedText, type JsonObject } from '../core/json-object'
import { CHANNEL_FACTS } from './channel-facts'

/** Settings of a new Discord bot: it answers only on its server, and only when somebody addresses it. */
const DISCORD_DEFAULTS = { groupPolicy: 'allowlist', dm: { enabled: false } }

const ANY = '*'
const NEW_CHANNEL = { requireMention: true }
const NEW_SERVER = { users: [ANY], requireMention: true, channels: { [ANY]: NEW_CHANNEL } }

/** The settings that a form changes in the stored account: fields that say what the form showed change nothing. */
export function transformChannelConfig(
  channelType: string,
  incoming: JsonObject,
  existing: JsonObject,
): JsonObject {
  const shown = extractFormValues(channelType, existing)
  const changed = Object.entries(incoming).filter(
    ([key, value]) => key !== '__proto__' && value != null && !isSameText(value, ownValue(shown, key)),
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
    // The form has room for one server with one channel: the first ones. An empty field stands for any channel.
    const [guildId = ''] = Object.keys(findObject(account, 'guilds') ?? {})
    const [channelId] = Object.keys(findObject(account, 'guilds', guildId, 'channels') ?? {})
    return textFieldsOf({ token: account.token, guildId, channelId: channelId === ANY ? '' : channelId })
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
    reasonText(
      'The {channel} bot ({bot}) is already bound to another agent (account: {account}). Each agent must use a unique bot.',
      { channel: channelType, bot, account: other },
    ),
  )
}

/** Other servers and channels than the form's are the user's own, and stay. */
function discordFields({ guildId, channelId, ...fields }: JsonObject, existing: JsonObject): JsonObject {
  const account = isNew(existing) ? { ...DISCORD_DEFAULTS, ...fields } : fields
  const shown = extractFormValues('discord', existing)
  const guild = trimmedText(guildId) || shown.guildId
  const channel = trimmedText(channelId ?? shown.channelId) || ANY
  const shownChannel = shown.channelId ?? ANY
  if (!guild) return account
  const guilds = replaceKey(findObject(existing, 'guilds'), shown.guildId, guild, NEW_SERVER)
  if (channel === shownChannel) return { ...account, guilds }
  const rules = findObject(guilds, guild)
  const channels = replaceKey(findObject(rules, 'channels'), shownChannel, channel, NEW_CHANNEL)
  return { ...account, guilds: { ...guilds, [guild]: { ...rules, channels } } }
}

/** Puts `key` into the place of `former`, the first key, with the value that either has. */
function replaceKey(record: JsonObject = {}, former = '', key: string, whenNew: JsonObject): JsonObject {
  const others = Object.entries(record).filter(([other]) => other !== former && other !== key)
  const value = ownValue(record, key) ?? ownValue(record, former) ?? whenNew
  return { [key]: value, ...Object.fromEntries(others) }
}

function telegramFields({ allowedUsers, ...fields }: JsonObject): JsonObject {
  const users = typeof allowedUsers === 'string' ? allowedUsers.split(',') : []
  const allowFrom = users.map(user => user.trim()).filter(Boolean)
  return allowFrom.length > 0 ? { ...fields, allowFrom } : fields
}

/** Opens a new bot to everybody. Later only an explicit change opens it: a bot runs commands on this computer. */
function withSenders(fields: JsonObject, existing: JsonObject): JsonObject {
  const { dmPolicy, allowFrom } = { ...existing, ...fields }
  if (isNew(existing) && dmPolicy === undefined && allowFrom === undefined) {
    return { ...fields, dmPolicy: 'open', allowFrom: [ANY] }
  }
  const opens = fields.dmPolicy === 'open'
  if (!opens && fields.allowFrom === undefined) return fields
  const senders = [allowFrom ?? []].flat()
  return { ...fields, allowFrom: opens && !senders.includes(ANY) ? [...senders, ANY] : senders }
}

const isNew = (existing: JsonObject): boolean => Object.keys(existing).length === 0

const trimmed = (value: unknown): unknown => (typeof value === 'string' ? value.trim() : value)

/**
 * Whether a form's value says the same as the stored text. Surrounding blanks are ignored, and 7 is the same as
 * "7".
 */
function isSameText(value: unknown, stored: unknown): boolean {
  const isPlain = typeof value === 'number' || typeof value === 'boolean'
  return typeof stored === 'string' && (isPlain ? `${value}` : trimmed(value)) === stored
}

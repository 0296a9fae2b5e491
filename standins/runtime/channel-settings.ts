import { isObject, type ConfigurationCheck, type Fault, type JsonObject } from './capability'
import { findPlugin, findSchema } from './channel-plugins'
import { habits } from './habits'

const COMMON = ['enabled', 'name', 'allowFrom', 'dmPolicy', 'groupPolicy']
/** The fields of an account, for each type of channel. */
const FIELDS: Record<string, string[]> = {
  telegram: [...COMMON, 'botToken', 'proxy', 'apiRoot'],
  discord: [...COMMON, 'token', 'dm', 'guilds'],
  feishu: [...COMMON, 'appId', 'appSecret'],
  qqbot: [...COMMON, 'appId', 'clientSecret'],
  whatsapp: COMMON,
}
/** The fields of a channel on a Discord server. */
const TALK_FIELDS = ['enabled', 'requireMention', 'users']

const entriesOf = (value: unknown) => Object.entries(isObject(value) ? value : {})

/**
 * The runtime refuses to start with a field that a channel's plugin doesn't know, and its doctor is of no help. Earlier
 * versions take any field that isn't a plugin's matter.
 */
export const findUnknownChannelFields: ConfigurationCheck = config =>
  entriesOf(config.channels).flatMap(([type, section]) => {
    if (findPlugin(config, type).is === 'unknown')
      return { words: `channels.${type}: unknown channel id: ${type}` }
    const { ofSection, ofAccount } = fieldsOf(type)
    const accounts = isObject(section) ? entriesOf(section.accounts) : []
    return [
      ...unknownIn(section, ofSection, `channels.${type}`),
      ...accounts.flatMap(([id, account]) =>
        unknownIn(account, ofAccount, `channels.${type}.accounts.${id}`),
      ),
    ]
  })

/** Undefined where every field is taken. */
function fieldsOf(type: string): { ofSection?: string[]; ofAccount?: string[] } {
  const schema = findSchema(type)
  if (schema) {
    const { accounts, ...own } = schema.properties as Record<string, { additionalProperties: JsonObject }>
    const ofAccount = Object.keys(accounts?.additionalProperties.properties as object)
    return { ofSection: ['accounts', ...Object.keys(own)], ofAccount }
  }
  const ofAccount = habits.areEarlier ? undefined : FIELDS[type]
  return ofAccount ? { ofSection: [...ofAccount, 'accounts', 'defaultAccount'], ofAccount } : {}
}

function unknownIn(holder: unknown, known: string[] | undefined, place: string): Fault[] {
  if (!known || !isObject(holder)) return []
  const faults = Object.keys(holder)
    .filter(key => !known.includes(key))
    .map(key => ({ words: `${place}: invalid config: must not have additional properties: "${key}"` }))
  const talks = entriesOf(holder.guilds).flatMap(([server, rules]) =>
    entriesOf(isObject(rules) && rules.channels).flatMap(([talk, settings]) =>
      unknownIn(settings, TALK_FIELDS, `${place}.guilds.${server}.channels.${talk}`),
    ),
  )
  return [...faults, ...talks]
}

import { isDeepStrictEqual } from 'node:util'
import { findObject, isJsonObject, type JsonObject } from '../core/json-object'
import type { OpenClawConfig } from '../runtime-files/openclaw-config'
import { readChannelSchema } from '../runtime-files/plugins'
import { CHANNEL_FACTS } from './channel-facts'

/** The runtime's own standard, which earlier versions wrote down for each new Discord bot. */
const DISCORD_RETRY = { attempts: 3, minDelayMs: 500, maxDelayMs: 30_000, jitter: 0.1 }

/** Fields of DingTalk's form that the plugin has read once. */
const OPTIONAL_DINGTALK_FIELDS = ['robotCode', 'corpId', 'agentId']

/**
 * Takes away what the application has written into a channel's section and the channel's plugin refuses: the runtime
 * doesn't start with it. What somebody has written by hand stays.
 */
export async function removeFormerFields(config: OpenClawConfig, channelType: string): Promise<void> {
  const section = findObject(config, 'channels', channelType)
  if (!section) return
  const holders = [section, ...Object.values(findObject(section, 'accounts') ?? {}).filter(isJsonObject)]
  if (channelType === 'discord') holders.forEach(removeDiscordStandards)
  if (channelType !== 'dingtalk') return

  const schema = await readChannelSchema(CHANNEL_FACTS.dingtalk.plugin.folder, channelType)
  const ofAccount = findObject(schema, 'properties', 'accounts', 'additionalProperties')
  const refused = OPTIONAL_DINGTALK_FIELDS.filter(field => refuses(ofAccount, field))
  for (const holder of holders) for (const field of refused) delete holder[field]
  if (refuses(schema, 'defaultAccount')) delete section.defaultAccount
}

function removeDiscordStandards(account: JsonObject): void {
  if (isDeepStrictEqual(account.retry, DISCORD_RETRY)) delete account.retry
  for (const server of Object.values(findObject(account, 'guilds') ?? {})) {
    for (const channel of Object.values(findObject(server, 'channels') ?? {})) {
      if (isJsonObject(channel) && channel.allow === true) delete channel.allow
    }
  }
}

/** Whether a JSON schema has no place for a field. */
const refuses = (schema: JsonObject | undefined, field: string): boolean =>
  schema?.additionalProperties === false && !findObject(schema, 'properties', field)

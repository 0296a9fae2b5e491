import { DISCORD_URL, TELEGRAM_URL } from '#contract/build-settings'
import { errorText } from '#contract/error-text'
import type { ChannelValidation } from '#contract/messaging-channels'
import { reasonText } from '#contract/reasons'
import { isJsonObject, parseJsonObject, trimmedText, type JsonObject } from '../core/json-object'
import { proxyAwareFetch } from '../core/proxy-aware-fetch'
import { reachHost } from '../core/reach-host'

/** A platform that hasn't answered by then counts as unreachable. */
const ANSWER_TIMEOUT_MS = 15_000
const INVALID_DISCORD_TOKEN = reasonText('Invalid bot token. Please check and try again.')

/** Asks a messaging platform whether it knows the bot, with the fields of the channel's form. */
export type CredentialCheck = (
  fields: JsonObject,
  fetch: typeof proxyAwareFetch,
) => Promise<ChannelValidation>

export const refused = (error: string): ChannelValidation => ({ valid: false, errors: [error], warnings: [] })

export async function validateTelegramCredentials(
  fields: JsonObject,
  fetch: typeof proxyAwareFetch,
): Promise<ChannelValidation> {
  const token = trimmedText(fields.botToken)
  if (!token) return refused(reasonText('Bot token is required'))
  if (!trimmedText(fields.allowedUsers))
    return refused(reasonText('At least one allowed user ID is required'))
  try {
    // Telegram wants the token's colon as it is. Other special characters could lead to another path.
    const path = `/bot${encodeURIComponent(token).replaceAll('%3A', ':')}/getMe`
    const { status, body } = await ask(`${TELEGRAM_URL}${path}`, {}, fetch)
    if (!body) throw unreadable('Telegram')
    if (body.ok !== true) {
      // A token of another form is no part of an address that Telegram knows.
      const reason = status === 404 ? '' : trimmedText(body.description)
      return refused(reason || reasonText('Invalid bot token'))
    }
    const { username } = isJsonObject(body.result) ? body.result : {}
    return {
      valid: true,
      errors: [],
      warnings: [],
      details: { botUsername: trimmedText(username) || 'Unknown' },
    }
  } catch (error) {
    return refused(reasonText('Connection error: {reason}', { reason: errorText(error) }))
  }
}

export async function validateDiscordCredentials(
  fields: JsonObject,
  fetch: typeof proxyAwareFetch,
): Promise<ChannelValidation> {
  const token = trimmedText(fields.token)
  if (!token) return refused(reasonText('Bot token is required'))
  // A header can't hold such a token, and the error of the attempt would quote it.
  if (/[^\x21-\x7e]/.test(token)) return refused(INVALID_DISCORD_TOKEN)
  const askDiscord = async (path: string) => {
    const answer = await ask(`${DISCORD_URL}/api/v10/${path}`, { Authorization: `Bot ${token}` }, fetch)
    if (answer.ok && !answer.body) throw unreadable('Discord')
    return answer
  }

  let bot: Answer
  try {
    bot = await askDiscord('users/@me')
  } catch (error) {
    return refused(
      reasonText('Connection error when validating bot token: {reason}', { reason: errorText(error) }),
    )
  }
  if (bot.status === 401) return refused(INVALID_DISCORD_TOKEN)
  if (!bot.ok) {
    const { status, body } = bot
    return refused(trimmedText(body?.message) || reasonText('Discord API error: {status}', { status }))
  }
  if (bot.body?.bot !== true) {
    return refused(
      reasonText('The provided token belongs to a user account, not a bot. Please use a bot token.'),
    )
  }

  const errors: string[] = []
  const warnings: string[] = []
  const lookUp = async (kind: 'guild' | 'channel', id: string, whenClosed: string) => {
    try {
      const { ok, status, body = {} } = await askDiscord(`${kind}s/${encodeURIComponent(id)}`)
      if (ok) return { ...body, name: trimmedText(body.name) || 'Unknown' }
      const isClosed = status === 403 || status === 404
      errors.push(
        isClosed
          ? whenClosed
          : reasonText(`Failed to verify ${kind} ID: Discord API returned {status}`, { status }),
      )
    } catch (error) {
      warnings.push(reasonText(`Could not verify ${kind} ID: {reason}`, { reason: errorText(error) }))
    }
    return undefined
  }

  const details: ChannelValidation['details'] = {
    botUsername: trimmedText(bot.body.username) || 'Unknown',
    botId: trimmedText(bot.body.id),
  }
  const guildId = trimmedText(fields.guildId)
  if (guildId) {
    const whenClosed = reasonText(
      'Cannot access guild (server) with ID "{id}". Make sure the bot has been invited to this server.',
      { id: guildId },
    )
    details.guildName = (await lookUp('guild', guildId, whenClosed))?.name
  }
  const channelId = trimmedText(fields.channelId)
  if (channelId) {
    const whenClosed = reasonText(
      'Cannot access channel with ID "{id}". Make sure the bot has permission to view this channel.',
      { id: channelId },
    )
    const channel: JsonObject | undefined = await lookUp('channel', channelId, whenClosed)
    details.channelName = channel && trimmedText(channel.name)
    if (guildId && channel?.guild_id && channel.guild_id !== guildId) {
      errors.push(
        reasonText(
          'Channel "{name}" does not belong to the specified guild. It belongs to a different server.',
          { name: details.channelName ?? '' },
        ),
      )
    }
  }
  return { valid: errors.length === 0, errors, warnings, details }
}

/** The page of a hotel's network or of a company's filter has come in the place of the platform's answer. */
const unreadable = (platform: string) =>
  new Error(reasonText('{platform}’s answer can’t be read', { platform }))

interface Answer {
  ok: boolean
  status: number
  /** Undefined when the answer is no JSON object. */
  body: JsonObject | undefined
}

async function ask(
  url: string,
  headers: Record<string, string>,
  fetch: typeof proxyAwareFetch,
): Promise<Answer> {
  return reachHost(url, ANSWER_TIMEOUT_MS, async signal => {
    const response = await fetch(url, { headers, signal })
    return { ok: response.ok, status: response.status, body: parseJsonObject(await response.text()) }
  })
}

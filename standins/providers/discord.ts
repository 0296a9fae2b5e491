import { Refusal, type Call, type Capability } from './capability'

export const DISCORD_TOKEN = 'kelvane-trial'
/** A server to which the bot of this token was invited. */
export const DISCORD_SERVER = '100'

interface Account {
  id: string
  username: string
  bot: boolean
  /** The ids of the servers to which the account was invited. */
  guilds: string[]
}

export interface Discord {
  /** Bots and people by their tokens. */
  accounts: Map<string, Account>
  guilds: Map<string, { id: string; name: string }>
  channels: Map<string, { id: string; name: string; guild_id: string }>
}

export const freshDiscord = (): Discord => ({
  accounts: new Map([
    [DISCORD_TOKEN, { id: '7', username: 'Kelvane', bot: true, guilds: [DISCORD_SERVER, '200'] }],
    ['mira-trial', { id: '8', username: 'Mira', bot: false, guilds: ['100'] }],
  ]),
  guilds: new Map([
    [DISCORD_SERVER, { id: DISCORD_SERVER, name: 'Rotterdam office' }],
    ['200', { id: '200', name: 'Oslo office' }],
    ['300', { id: '300', name: 'Somebody else’s' }],
  ]),
  channels: new Map([['101', { id: '101', name: 'meetings', guild_id: '100' }]]),
})

const unknown = (what: string, code: number) => new Refusal(404, { message: `Unknown ${what}`, code })

function accountOf({ state, headers }: Call): Account {
  const account = state.discord.accounts.get(headers.authorization?.replace(/^Bot /, '') ?? '')
  if (!account) throw new Refusal(401, { message: '401: Unauthorized', code: 0 })
  return account
}

/** Discord's interface for bots. */
export const discord: Capability = {
  routes: {
    'GET /discord/api/v10/users/@me'(call) {
      const { guilds: _, ...account } = accountOf(call)
      return account
    },
    'GET /discord/api/v10/guilds/:id'(call) {
      const guild = call.state.discord.guilds.get(call.path.id ?? '')
      if (!guild || !accountOf(call).guilds.includes(guild.id)) throw unknown('Guild', 10004)
      return guild
    },
    'GET /discord/api/v10/channels/:id'(call) {
      const { guilds } = accountOf(call)
      const channel = call.state.discord.channels.get(call.path.id ?? '')
      if (!channel) throw unknown('Channel', 10003)
      if (!guilds.includes(channel.guild_id))
        throw new Refusal(403, { message: 'Missing Access', code: 50001 })
      return channel
    },
  },
}

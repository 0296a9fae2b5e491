import { existsSync, readdirSync } from 'node:fs'
import { isObject, text, type Capability, type JsonObject } from './capability'
import { findPlugin } from './channel-plugins'
import { habits } from './habits'
import { inRuntimeFolder } from './runtime-folder'

/** Channel types that a client has stopped. They run again when the gateway restarts. */
const stopped = new Set<string>()

/** What tells one bot from another. */
const CREDENTIALS = ['botToken', 'token', 'appId', 'clientId', 'botId']

/** No messaging platform is asked: an account with credentials of the right form counts as connected. */
export const channels: Capability = {
  methods: {
    'channels.status': (_params, { config }) => ({ channelAccounts: accountsByType(config), channels: {} }),
    'channels.stop'({ channel }) {
      stopped.add(text(channel))
      return { channel, stopped: true }
    },
  },
}

/** A channel without a plugin is missing. */
function accountsByType(config: JsonObject): Record<string, JsonObject[]> {
  if (process.env['OPENCLAW_SKIP_CHANNELS'] === '1') return {}
  const sections = { whatsapp: {}, ...(isObject(config.channels) ? config.channels : {}) }
  const found = Object.entries(sections).flatMap(([type, section]): [string, JsonObject[]][] => {
    const plugin = findPlugin(config, type)
    if (!isObject(section) || section.enabled === false || ['absent', 'unknown'].includes(plugin.is))
      return []
    const trouble = plugin.is === 'broken' ? plugin.trouble : undefined
    const accounts = type === 'whatsapp' ? pairedPhones(section) : accountsOf(type, section, trouble)
    return accounts.length > 0 ? [[type, accounts]] : []
  })
  return Object.fromEntries(found)
}

/** The phones whose credentials are stored. Without a list only the one named "default" is looked for. */
function pairedPhones({ accounts = { default: {} } }: JsonObject): JsonObject[] {
  const folder = inRuntimeFolder('credentials', 'whatsapp')
  return (existsSync(folder) ? readdirSync(folder) : [])
    .filter(id => isObject(accounts) && id in accounts && existsSync(`${folder}/${id}/creds.json`))
    .map(accountId => ({ accountId, configured: true, linked: true, running: true, connected: true }))
}

function accountsOf(type: string, section: JsonObject, trouble?: string): JsonObject[] {
  const named = isObject(section.accounts) ? section.accounts : {}
  const hasOwnBot = CREDENTIALS.some(field => section[field]) && (!habits.areEarlier || !section.accounts)
  const all = { ...(hasOwnBot && { default: section }), ...named }
  return Object.entries(all).map(([accountId, account]) => {
    const lastError = trouble ?? (isObject(account) ? troubleWith(type, account) : 'no settings')
    const running = lastError === null && !stopped.has(type)
    return { accountId, configured: true, running, connected: running, lastError }
  })
}

function troubleWith(type: string, account: JsonObject): string | null {
  if (account.enabled === false) return 'disabled'
  if (type === 'telegram' && !/^\d+:\S+$/.test(text(account.botToken))) return '401: Unauthorized'
  return null
}

import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { BUILTIN_CHANNEL_IDS } from '#contract/messaging-channels'
import { isObject, text, type Capability, type Gateway, type JsonObject } from './capability'
import { inRuntimeFolder } from './runtime-folder'

/** Channel types that a client has disconnected. They are connected again when the gateway restarts. */
const switchedOff = new Set<string>()

/** No messaging platform is asked: an account with credentials of the right form counts as connected. */
export const channels: Capability = {
  methods: {
    'channels.status': (_params, { config }) => ({ channelAccounts: accountsByType(config), channels: {} }),
    'channels.connect'({ channelId }, gateway) {
      const type = typeOf(channelId, gateway)
      switchedOff.delete(type)
      if (tellStatus(type, gateway) !== 'connected') throw new Error(`${type} can't be connected`)
    },
    'channels.disconnect'({ channelId }, gateway) {
      const type = typeOf(channelId, gateway)
      switchedOff.add(type)
      tellStatus(type, gateway)
    },
  },
  takeUpConfig(gateway) {
    for (const type of Object.keys(accountsByType(gateway.config))) tellStatus(type, gateway)
  },
}

/** A client names a channel as "<type>-<account id>". */
function typeOf(channelId: unknown, { config }: Gateway): string {
  const type = Object.keys(accountsByType(config)).find(one => text(channelId).startsWith(`${one}-`))
  if (type === undefined) throw new Error(`unknown channel: ${text(channelId)}`)
  return type
}

function tellStatus(type: string, gateway: Gateway): string {
  const accounts = accountsByType(gateway.config)[type] ?? []
  const isConnected = accounts.some(({ connected }) => connected)
  const hasFailed = accounts.some(({ lastError }) => lastError)
  const status = isConnected ? 'connected' : hasFailed ? 'error' : 'disconnected'
  gateway.emit('channel.status', { channelId: type, status })
  return status
}

function accountsByType(config: JsonObject): Record<string, JsonObject[]> {
  if (process.env['OPENCLAW_SKIP_CHANNELS'] === '1') return {}
  const sections = Object.entries(isObject(config.channels) ? config.channels : {})
  const configured = sections.flatMap(([type, section]) =>
    isObject(section) && section.enabled !== false && mayLoad(config, type)
      ? [[type, accountsOf(config, type, section)]]
      : [],
  )
  const whatsapp = mayLoad(config, 'whatsapp') ? pairedPhones() : []
  return { ...Object.fromEntries(configured), ...(whatsapp.length > 0 && { whatsapp }) }
}

/** Whether the channel may be loaded. A list of plugins shuts out the built-in channels that it doesn't name. */
function mayLoad(config: JsonObject, type: string): boolean {
  const allowed = allowedPlugins(config)
  return !BUILTIN_CHANNEL_IDS.includes(type) || allowed.length === 0 || allowed.includes(type)
}

function allowedPlugins({ plugins }: JsonObject): unknown[] {
  return isObject(plugins) && Array.isArray(plugins.allow) ? plugins.allow : []
}

/** WhatsApp has no section in the configuration: an account exists as soon as a phone's credentials are stored. */
function pairedPhones(): JsonObject[] {
  const folder = inRuntimeFolder('credentials', 'whatsapp')
  const ids = existsSync(folder) ? readdirSync(folder) : []
  return ids
    .filter(accountId => existsSync(join(folder, accountId, 'creds.json')))
    .map(accountId => ({ accountId, configured: true, linked: true, running: true, connected: true }))
}

function accountsOf(config: JsonObject, type: string, section: JsonObject): JsonObject[] {
  const accounts = isObject(section.accounts) ? section.accounts : { default: section }
  return Object.entries(accounts).map(([accountId, account]) => {
    const lastError = isObject(account) ? troubleWith(config, type, account) : 'no settings'
    const running = lastError === null && !switchedOff.has(type)
    return { accountId, configured: true, running, connected: running, lastError }
  })
}

function troubleWith(config: JsonObject, type: string, account: JsonObject): string | null {
  if (account.enabled === false) return 'disabled'
  if (!BUILTIN_CHANNEL_IDS.includes(type) && !hasPlugin(config, type)) return `no plugin for channel ${type}`
  if (type === 'telegram' && !/^\d+:\S+$/.test(text(account.botToken))) return '401: Unauthorized'
  return null
}

/** Whether a plugin for the channel is installed, and the configuration allows it. */
function hasPlugin(config: JsonObject, type: string): boolean {
  const folder = inRuntimeFolder('extensions')
  const allowed = allowedPlugins(config)
  const manifests = (existsSync(folder) ? readdirSync(folder) : [])
    .map(name => inRuntimeFolder('extensions', name, 'openclaw.plugin.json'))
    .filter(existsSync)
    .map(path => JSON.parse(readFileSync(path, 'utf8')) as { id: string; channels?: string[] })
  return manifests.some(({ id, channels: served }) => allowed.includes(id) && served?.includes(type))
}

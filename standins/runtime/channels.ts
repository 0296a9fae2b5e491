import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { isObject, text, type Capability, type JsonObject } from './capability'
import { inRuntimeFolder } from './runtime-folder'

/** What the runtime connects without a plugin. */
const BUILT_IN = ['telegram', 'discord', 'whatsapp', 'slack', 'signal', 'line', 'qqbot']

/** Platforms aren't asked: an account with credentials of the right form is connected. */
export const channels: Capability = {
  methods: {
    'channels.status'(_params, { config }) {
      const isSkipped = process.env['OPENCLAW_SKIP_CHANNELS'] === '1'
      const sections = Object.entries(isSkipped || !isObject(config.channels) ? {} : config.channels)
      const channelAccounts = sections.flatMap(([type, section]) =>
        isObject(section) && section.enabled !== false ? [[type, accountsOf(config, type, section)]] : [],
      )
      const whatsapp = isSkipped ? [] : pairedPhones()
      return {
        channelAccounts: { ...Object.fromEntries(channelAccounts), ...(whatsapp.length > 0 && { whatsapp }) },
        channels: {},
      }
    },
  },
}

/** WhatsApp has no section: an account is there once a phone's credentials are. */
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
    const running = lastError === null
    return { accountId, configured: true, running, connected: running, lastError }
  })
}

function troubleWith(config: JsonObject, type: string, account: JsonObject): string | null {
  if (account.enabled === false) return 'disabled'
  if (!BUILT_IN.includes(type) && !hasPlugin(config, type)) return `no plugin for channel ${type}`
  if (type === 'telegram' && !/^\d+:\S+$/.test(text(account.botToken))) return '401: Unauthorized'
  return null
}

/** Installed, under an id that the configuration allows. */
function hasPlugin({ plugins }: JsonObject, type: string): boolean {
  const folder = inRuntimeFolder('extensions')
  const allowed = isObject(plugins) && Array.isArray(plugins.allow) ? plugins.allow : []
  const manifests = (existsSync(folder) ? readdirSync(folder) : [])
    .map(name => inRuntimeFolder('extensions', name, 'openclaw.plugin.json'))
    .filter(existsSync)
    .map(path => JSON.parse(readFileSync(path, 'utf8')) as { id: string; channels?: string[] })
  return manifests.some(({ id, channels: served }) => allowed.includes(id) && served?.includes(type))
}

import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { isObject, type Capability, type JsonObject } from './capability'
import earlierPlugins from './earlier-plugins/chat/openclaw.plugin.json'
import { habits } from './habits'
import { readMoods } from './moods'
import ownPlugins from './own-plugins/telegram/openclaw.plugin.json'
import { inRuntimeFolder, readRecord, writeRecord } from './runtime-folder'

/** The official plugins by their ids, and the channel that each connects. */
const OFFICIAL: Record<string, string> = {
  discord: 'discord',
  feishu: 'feishu',
  'openclaw-qqbot': 'qqbot',
  slack: 'slack',
  whatsapp: 'whatsapp',
}
/** Holds the ids of the plugins that were fetched. */
const FETCHED = 'npm/plugins.json'
const fetched = () => readRecord<string[]>(FETCHED, [])

/** Plugins that were built for an interface of earlier runtimes. */
const OUTDATED = ['dingtalk', 'openclaw-lark']
const troubleWith = (id: string) =>
  !habits.areEarlier && OUTDATED.includes(id) ? `Plugin ${id} cannot import openclaw/plugin-sdk` : ''

interface Manifest {
  id: string
  channels?: string[]
  channelConfigs?: Record<string, { schema: JsonObject }>
}

/** What the running gateway has for a channel. One that is "absent" may be fetched or allowed. */
export type ChannelPlugin = { is: 'unknown' | 'absent' | 'loaded' } | { is: 'broken'; trouble: string }

export function findPlugin(config: JsonObject, type: string): ChannelPlugin {
  const allowed = allowedIn(config)
  const { channels: builtIn } = habits.areEarlier ? earlierPlugins : ownPlugins
  const official = habits.areEarlier ? undefined : Object.keys(OFFICIAL).find(id => OFFICIAL[id] === type)
  const present = [
    ...(builtIn.includes(type) ? [type] : []),
    ...(official && fetched().includes(official) && switchOf(config, official) ? [official] : []),
    ...installedPlugins().flatMap(({ id, channels }) => (channels?.includes(type) ? [id] : [])),
  ]
  const mayLoad = (id: string) =>
    (allowed.length === 0 || allowed.includes(id)) && switchOf(config, id) !== false
  const id = present.find(mayLoad)
  if (id)
    return troubleWith(id)
      ? { is: 'broken', trouble: `Plugin ${id} failed: ${troubleWith(id)}` }
      : { is: 'loaded' }
  // QQ's plugin doesn't bear the channel's name, so somebody has to name the channel among the plugins.
  const isKnown = present.length > 0 || (official && (type !== 'qqbot' || allowed.includes(type)))
  return { is: isKnown ? 'absent' : 'unknown' }
}

/** What an installed plugin takes as its channel's section. */
export const findSchema = (type: string): JsonObject | undefined =>
  installedPlugins().find(({ channelConfigs }) => channelConfigs?.[type])?.channelConfigs?.[type]?.schema

function installedPlugins(): Manifest[] {
  const folder = inRuntimeFolder('extensions')
  return (existsSync(folder) ? readdirSync(folder) : [])
    .map(name => inRuntimeFolder('extensions', name, 'openclaw.plugin.json'))
    .filter(existsSync)
    .map(path => JSON.parse(readFileSync(path, 'utf8')) as Manifest)
}

function switchOf({ plugins }: JsonObject, id: string): unknown {
  const entries = isObject(plugins) && isObject(plugins.entries) ? plugins.entries : {}
  const entry = entries[id]
  return isObject(entry) ? entry.enabled : undefined
}

const allowedIn = ({ plugins }: JsonObject): unknown[] =>
  isObject(plugins) && Array.isArray(plugins.allow) ? plugins.allow : []

export const channelPlugins: Capability = {
  /** Fetches the official plugins that are switched on. Without the internet the gateway starts without them. */
  begin({ config }) {
    if (habits.areEarlier) return
    const wanted = Object.keys(OFFICIAL).filter(id => switchOf(config, id) && !fetched().includes(id))
    if (wanted.length === 0) return
    if (readMoods().fetchesPlugins) writeRecord(FETCHED, [...fetched(), ...wanted])
    else console.error(`Failed to install missing configured plugin "${wanted.join()}": fetch failed`)
  },
  commands: {
    'plugins inspect'([id = '', ...options]) {
      const isKnown = installedPlugins().some(plugin => plugin.id === id)
      if (!isKnown || (habits.areEarlier && options.includes('--runtime'))) return 1
      const error = troubleWith(id)
      console.log(
        JSON.stringify({ plugin: { id, ...(error ? { status: 'error', error } : { status: 'loaded' }) } }),
      )
      return 0
    },
  },
}

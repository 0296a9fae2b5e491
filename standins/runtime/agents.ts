import { isObject, text, type Capability, type ConfigurationCheck, type JsonObject } from './capability'
import { writeConfig } from './configuration-copies'
import { habits } from './habits'
import { readRecord } from './runtime-folder'

const CONFIG = 'openclaw.json'

const objectIn = (holder: JsonObject, key: string) => (isObject(holder[key]) ? holder[key] : {})
const isMarked = (agent: JsonObject) => agent.default === true

/** What the configuration says of each agent, by its id. Where it names none there is still the main one. */
export function agentsIn(config: JsonObject): Map<string, JsonObject> {
  const { entries, list } = objectIn(config, 'agents')
  const listed = (Array.isArray(list) ? list : []).filter(isObject).map(({ id, ...rest }) => [text(id), rest])
  const named = (isObject(entries) ? Object.entries(entries) : listed) as [string, JsonObject][]
  return new Map(named.length > 0 ? named : [['main', {}]])
}

/** The agent that answers whatever is bound to nobody. */
export function defaultAgentIn(config: JsonObject): string {
  const agents = [...agentsIn(config)]
  const { systemAgent } = objectIn(objectIn(config, 'agents'), 'defaults')
  const marked = agents.find(([, agent]) => isMarked(agent)) ?? agents[0]
  return (isObject(systemAgent) && text(systemAgent.agentId)) || (marked?.[0] ?? '')
}

/** Keys of the section about agents. A list of them is taken over from earlier versions unless there are entries. */
const knownKeys = ({ entries }: JsonObject) =>
  habits.areEarlier
    ? ['defaults', 'list']
    : ['defaults', 'entries', 'ownership', ...(entries ? [] : ['list'])]

export const findUnknownAgentKeys: ConfigurationCheck = config => {
  const section = objectIn(config, 'agents')
  const unknown = Object.keys(section).filter(key => !knownKeys(section).includes(key))
  return unknown.map(key => ({
    words: `agents: Unrecognized key: "${key}"`,
    mend: () => delete section[key],
  }))
}

export const findMissingOwnership: ConfigurationCheck = config => {
  const section = objectIn(config, 'agents')
  const agents = [...agentsIn(config).values()]
  const isClear = agents.length === 1 || section.ownership || agents.filter(isMarked).length === 1
  if (habits.areEarlier || isClear) return []
  const words =
    'agents.ownership: multi-agent rosters require agents.ownership="explicit" or one legacy default=true marker'
  return [{ words, mend: () => (section.ownership = 'explicit') }]
}

/** The doctor leaves these to the user. */
export const findMissingAgents: ConfigurationCheck = config => {
  if (habits.areEarlier) return []
  const agents = agentsIn(config)
  const { systemAgent, heartbeat } = objectIn(objectIn(config, 'agents'), 'defaults')
  const bindings = Array.isArray(config.bindings) ? config.bindings : []
  const holders: [place: string, holder: unknown][] = [
    ['agents.defaults.systemAgent', systemAgent],
    ['agents.defaults.heartbeat', heartbeat],
    ['talk', config.talk],
    ...bindings.map((binding, index): [string, unknown] => [`bindings.${index}`, binding]),
  ]
  return holders.flatMap(([place, holder]) => {
    const id = isObject(holder) ? text(holder.agentId).trim().toLowerCase() : ''
    if (!id || agents.has(id)) return []
    return { words: `${place}.agentId: Unknown agent id "${id}" (not in agents.entries).` }
  })
}

export const agents: Capability = {
  commands: {
    'config schema'() {
      const properties = Object.fromEntries(knownKeys({ entries: {} }).map(key => [key, {}]))
      console.log(JSON.stringify({ properties: { agents: { properties } } }))
      return 0
    },
  },
  /** Names the agents by their ids, whatever earlier versions have left. */
  begin(gateway) {
    const config = readRecord<JsonObject>(CONFIG, {})
    const { list: _list, ...section } = objectIn(config, 'agents')
    if (habits.areEarlier || section.entries) return
    const named = agentsIn(config)
    const defaults = objectIn(section, 'defaults')
    const agentId = defaultAgentIn(config)
    const several = { ownership: 'explicit', defaults: { ...defaults, systemAgent: { agentId } } }
    const standard = named.get(agentId)
    // It has worked where all would, and stays there.
    if (standard && named.size > 1) standard.workspace ??= text(defaults.workspace) || '~/.openclaw/workspace'
    const entries = Object.fromEntries([...named].map(([id, { default: _is, ...agent }]) => [id, agent]))
    gateway.config = { ...config, agents: { ...section, ...(named.size > 1 && several), entries } }
    writeConfig(gateway.config)
  },
}

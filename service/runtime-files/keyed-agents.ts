import {
  findObject,
  isJsonObject,
  objectAt,
  objectsIn,
  ownValue,
  textOf,
  type JsonObject,
} from '../core/json-object'

/**
 * Newer runtimes keep the agents by their ids, in `agents.entries`, and drop `agents.list`. All else here knows the list,
 * so it is made of the entries. The default agent is the one that does what is no other agent's matter.
 */
export function listKeyedAgents({ agents }: JsonObject): void {
  const entries = findObject(agents, 'entries')
  if (!entries || !isJsonObject(agents)) return
  const standard = findObject(agents, 'defaults', 'systemAgent')?.agentId
  agents.list = Object.entries(entries).map(([id, entry]) => ({
    id,
    ...findObject(entry),
    ...(id === standard && { default: true }),
  }))
}

/** Puts the list back into the entries. The runtime refuses a document that names an agent it doesn't hold. */
export function keyListedAgents(config: JsonObject): void {
  const agents = findObject(config, 'agents')
  const former = findObject(agents, 'entries')
  if (!agents || !former) return
  const list = objectsIn(agents.list)
  const standard = (list.find(entry => entry.default) ?? list[0])?.id
  const entries = Object.fromEntries(list.map(({ id, default: _is, ...entry }) => [String(id), entry]))
  agents.entries = entries
  delete agents.list
  if (list.length > 1) {
    agents.ownership = 'explicit'
    const defaults = objectAt(agents, 'defaults')
    objectAt(defaults, 'systemAgent').agentId = standard
    // A single agent works in the main workspace. Beside others it would begin anew in another one.
    const [single, ...others] = Object.keys(former).map(id => ownValue(entries, id))
    if (single && others.length === 0) single.workspace ??= defaults.workspace ?? '~/.openclaw/workspace'
  }
  for (const role of [...Object.values(findObject(agents, 'defaults') ?? {}), config.talk]) {
    const holder = isJsonObject(role) ? textOf(role.agentId) : ''
    if (holder && !Object.hasOwn(entries, holder)) Object.assign(role as object, { agentId: standard })
  }
}

import { isObject, text, type Capability, type JsonObject } from './capability'
import { habits } from './habits'
import { ensureAuthProfileStore, refuseFormerFile, updateAuthProfileStoreWithLock } from './provider-auth'
import { inRuntimeFolder, readRecord } from './runtime-folder'

/** So long the gateway leaves a profile alone that a provider has refused, even if there is another key in it by then. */
const COOLDOWN_MS = 30_000

/** The keys that agents have used so far, by agent and provider. Until it is asked, the gateway doesn't look them up again. */
const usedKeys = new Map<string, string>()

/** The credentials of model providers, as the gateway uses them. */
export const credentials: Capability = {
  methods: {
    'secrets.reload'() {
      usedKeys.clear()
      return { ok: true, warningCount: 0 }
    },
  },
  begin() {
    if (!habits.areEarlier) refuseFormerFile()
  },
}

/** Shows the agent's key to the provider of its model, and throws what the provider says against it. */
export async function askModel(config: JsonObject, agentId: string): Promise<void> {
  const [provider = '', ...model] = text(at(config, 'agents', 'defaults', 'model').primary).split('/')
  const { baseUrl, api } = at(config, 'models', 'providers', provider)
  if (api !== 'openai-completions') return
  const profileId = `${provider}:default`
  const { usageStats } = habits.areEarlier ? {} : ensureAuthProfileStore()
  if (Number(usageStats?.[profileId]?.cooldownUntil) > Date.now())
    throw new Error(`Provider ${provider} has auth issue (skipping all models)`)
  const headers = { 'Content-Type': 'application/json', Authorization: `Bearer ${keyOf(agentId, provider)}` }
  const body = JSON.stringify({ model: model.join('/'), messages: [{ role: 'user', content: 'Hello' }] })
  const answer = await fetch(`${text(baseUrl)}/chat/completions`, { method: 'POST', headers, body }).catch(
    () => undefined, // then the agent answers without a model
  )
  if (answer?.status !== 401) return
  if (!habits.areEarlier) await coolDown(profileId)
  throw new Error('401 Incorrect API key provided')
}

const coolDown = (profileId: string) =>
  updateAuthProfileStoreWithLock({
    updater(store) {
      store.usageStats = { ...store.usageStats, [profileId]: { cooldownUntil: Date.now() + COOLDOWN_MS } }
      return true
    },
  })

function keyOf(agentId: string, provider: string): string {
  const name = `${agentId}/${provider}`
  const key = usedKeys.get(name) ?? findKey(agentId, provider)
  usedKeys.set(name, key)
  return key
}

function findKey(agentId: string, provider: string): string {
  const folder = `agents/${agentId}/agent`
  const { profiles } = habits.areEarlier
    ? readRecord<JsonObject>(`${folder}/auth-profiles.json`, {})
    : ensureAuthProfileStore(inRuntimeFolder(folder))
  return text(at({ profiles }, 'profiles', `${provider}:default`).key)
}

const at = (record: unknown, ...path: string[]): JsonObject =>
  path.reduce<JsonObject>(
    (found, name) => (isObject(found[name]) ? found[name] : {}),
    isObject(record) ? record : {},
  )

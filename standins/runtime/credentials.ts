import { isObject, text, type Capability, type JsonObject } from './capability'
import { habits } from './habits'
import { ensureAuthProfileStore, refuseFormerFile } from './provider-auth'
import { inRuntimeFolder, readRecord } from './runtime-folder'

/** The credentials of model providers, as the gateway uses them. */
export const credentials: Capability = {
  begin() {
    if (!habits.areEarlier) refuseFormerFile()
  },
}

/** Shows the agent's key to the provider of its model, and throws what the provider says against it. */
export async function askModel(config: JsonObject, agentId: string): Promise<void> {
  const [provider = '', ...model] = text(at(config, 'agents', 'defaults', 'model').primary).split('/')
  const { baseUrl, api } = at(config, 'models', 'providers', provider)
  if (api !== 'openai-completions') return
  const headers = { 'Content-Type': 'application/json', Authorization: `Bearer ${keyOf(agentId, provider)}` }
  const body = JSON.stringify({ model: model.join('/'), messages: [{ role: 'user', content: 'Hello' }] })
  const answer = await fetch(`${text(baseUrl)}/chat/completions`, { method: 'POST', headers, body }).catch(
    () => undefined, // then the agent answers without a model
  )
  if (answer?.status === 401) throw new Error('401 Incorrect API key provided')
}

function keyOf(agentId: string, provider: string): string {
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

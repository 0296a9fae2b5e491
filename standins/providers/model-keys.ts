import { complete } from './language-model'
import { Refusal, type Call, type Capability } from './capability'

/** Every provider takes this key. */
export const MODEL_KEY = 'sk-kelvane-trial'

export interface ModelKeyState {
  accepted: Set<string>
}

export const freshModelKeys = (): ModelKeyState => ({ accepted: new Set([MODEL_KEY]) })

const models = { data: [{ id: 'trial-model' }] }

function list(call: Call) {
  requireKey(call)
  return models
}

/** In these languages the application asks only to check a key, so one answer is enough. */
function greet(call: Call) {
  const model = requireModel(call)
  return { model, choices: [{ message: { role: 'assistant', content: 'Hello!' } }] }
}

function requireModel(call: Call): string {
  requireKey(call)
  const { model } = call.body
  if (model === 'trial-model') return model
  throw new Refusal(400, { error: { message: `There is no model "${String(model)}"` } })
}

function requireKey({ state, headers, query }: Call): void {
  const bearer = /^Bearer (.*)$/.exec(headers.authorization ?? '')?.[1]
  const key = bearer ?? headers['x-api-key'] ?? query.get('key')
  if (!state.modelKeys.accepted.has(String(key))) {
    throw new Refusal(401, { error: { message: 'Incorrect API key provided', code: 'invalid_api_key' } })
  }
}

/** The interfaces of model providers, each below its own name: "/openai/v1", "/anthropic/v1" … */
export const modelKeys: Capability = {
  routes: {
    'GET /google/v1beta/models'(call) {
      if (call.state.modelKeys.accepted.has(call.query.get('key') ?? '')) return { models: [] }
      const message = 'API key not valid. Please pass a valid API key.'
      throw new Refusal(400, { error: { code: 400, message, status: 'INVALID_ARGUMENT' } })
    },
    'GET /openrouter/api/v1/auth/key': list,
    // This list is open to everybody, whatever the key.
    'GET /openrouter/api/v1/models': () => models,
    'GET /ark/api/v3/models': list,
    'GET /ark/api/coding/v3/models': list,
    'GET /kimi/coding/v1/models': list,
    // MiniMax speaks Anthropic's language, but has no list of models.
    'POST /minimax/anthropic/v1/messages': greet,
    'GET /:provider/v1/models': list,
    'POST /:provider/v1/chat/completions': call => complete(requireModel(call), call.body),
    'POST /:provider/v1/responses': greet,
    'POST /:provider/v1/messages': greet,
  },
}

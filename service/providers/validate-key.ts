import { ANTHROPIC_URL, GOOGLE_URL, OPENROUTER_URL } from '#contract/build-settings'
import { errorText } from '#contract/error-text'
import type { KeyValidationOptions, KeyValidationResult } from '#contract/providers'
import { reasonText } from '#contract/reasons'
import { logger } from '../core/logger'
import { proxyAwareFetch } from '../core/proxy-aware-fetch'
import { classifyAuthResponse, classifyProbeResponse, type ProviderAnswer } from './key-answers'
import { ensureProviderDefinitionsLoaded, getProviderConfig } from './provider-catalogue'
import { hasOwnAddress, normalizeProviderBaseUrl } from './runtime-provider'

const ANSWER_LIMIT_MS = 15_000
const CAN_BE_SENT = /^[\x21-\x7e]+$/

type Fetch = (url: string, init: RequestInit) => Promise<Response>
type Headers = Record<string, string>
/** Sends a request to the provider, with a body or without. */
type Ask = (url: string, headers: Headers, body?: object) => Promise<ProviderAnswer>

/** Asks the provider whether it takes the key. When it can't be asked, `error` says why. */
export async function validateApiKeyWithProvider(
  providerType: string,
  apiKey: string,
  options: KeyValidationOptions = {},
  fetch: Fetch = proxyAwareFetch,
): Promise<KeyValidationResult> {
  await ensureProviderDefinitionsLoaded()
  const profile = getValidationProfile(providerType, options.apiProtocol)
  if (profile === 'none') return { valid: true }
  const key = apiKey.trim()
  if (!key) return { valid: false, error: reasonText('API key is required') }
  if (!CAN_BE_SENT.test(key)) return { valid: false, error: reasonText('Invalid API key') }

  const baseUrl = (options.baseUrl || getProviderConfig(providerType)?.baseUrl)?.trim().replace(/\/+$/, '')
  const ask: Ask = async (url, headers, body) => {
    const hidden = Object.entries(headers).map(([name, value]) => [name, value.replaceAll(key, '***')])
    const shown = `${withoutSecrets(url)} headers=${JSON.stringify(Object.fromEntries(hidden))}`
    log(providerType, `request ${body ? 'POST' : 'GET'} ${shown}`)
    const answer = await request(url, headers, body, fetch)
    log(providerType, `HTTP ${answer.status}`)
    return answer
  }
  try {
    switch (profile) {
      case 'google-query-key':
        return await validateGoogleKey(baseUrl || `${GOOGLE_URL}/v1beta`, key, ask)
      case 'openrouter':
        return await validateOpenRouterKey(key, ask)
      case 'anthropic-header':
        // The key of a custom provider that speaks Anthropic's protocol is nothing for Anthropic.
        if (!baseUrl && hasOwnAddress(providerType)) return withoutAddress(providerType)
        return await validateAnthropicKey(providerType, baseUrl || `${ANTHROPIC_URL}/v1`, key, ask)
      default:
        if (!baseUrl) return withoutAddress(providerType)
        return await validateOpenAiKey(providerType, profile, baseUrl, key, ask)
    }
  } catch (error) {
    // The message may quote the address, which holds the key when Google is asked.
    const words = reasonOf(error).replaceAll(encodeURIComponent(key), '***')
    return { valid: false, error: reasonText('Connection error: {reason}', { reason: words }) }
  }
}

const withoutAddress = (provider: string): KeyValidationResult => ({
  valid: false,
  error: reasonText('Base URL is required for provider "{provider}" validation', { provider }),
})

const PROFILES = {
  'anthropic-messages': 'anthropic-header',
  'openai-responses': 'openai-responses',
  'openai-completions': 'openai-completions',
} as const

function getValidationProfile(type: string, chosenProtocol: string | undefined) {
  // OpenRouter shows its list of models to everybody, so the list proves no key.
  if (type === 'openrouter' && !chosenProtocol) return 'openrouter'
  const protocol = chosenProtocol || getProviderConfig(type)?.api
  if (protocol && Object.hasOwn(PROFILES, protocol)) return PROFILES[protocol as keyof typeof PROFILES]
  if (type === 'anthropic') return 'anthropic-header'
  if (type === 'google') return 'google-query-key'
  return type === 'ollama' ? 'none' : 'openai-completions'
}

async function validateGoogleKey(baseUrl: string, key: string, ask: Ask): Promise<KeyValidationResult> {
  return classifyAuthResponse(await ask(`${baseUrl}/models?pageSize=1&key=${encodeURIComponent(key)}`, {}))
}

async function validateOpenRouterKey(key: string, ask: Ask): Promise<KeyValidationResult> {
  return classifyAuthResponse(await ask(`${OPENROUTER_URL}/api/v1/auth/key`, bearer(key)))
}

async function validateOpenAiKey(
  type: string,
  profile: 'openai-responses' | 'openai-completions',
  baseUrl: string,
  key: string,
  ask: Ask,
): Promise<KeyValidationResult> {
  const root = baseUrl.replace(/\/(responses?|chat\/completions)$/, '')
  const listed = classifyAuthResponse(await ask(`${root}/models?limit=1`, bearer(key)))
  if (listed.valid || listed.authFailure) return listed
  log(type, `/models returned ${listed.status}, falling back to ${profile} probe`)

  const usesResponses = profile === 'openai-responses'
  const isProbe = (usesResponses ? /\/responses?$/ : /\/chat\/completions$/).test(baseUrl)
  const probe = isProbe ? baseUrl : `${root}/${usesResponses ? 'responses' : 'chat/completions'}`
  const body = usesResponses ? { model: PROBE_MODEL, input: 'hi' } : SHORT_CHAT
  return classifyProbeResponse(await ask(probe, bearer(key), body))
}

async function validateAnthropicKey(
  type: string,
  baseUrl: string,
  key: string,
  ask: Ask,
): Promise<KeyValidationResult> {
  const stored = normalizeProviderBaseUrl(type, baseUrl, 'anthropic-messages')
  const root = stored.endsWith('/v1') ? stored : `${stored}/v1`
  const { headers, authHeader } = getProviderConfig(type) ?? {}
  const identity = authHeader ? bearer(key) : { 'x-api-key': key }
  const all = { ...headers, ...identity, 'anthropic-version': '2023-06-01' }
  const answer = await ask(`${root}/models?limit=1`, all)
  const listed = classifyAuthResponse(answer)
  // Some providers that speak this protocol have no list of models.
  if (listed.valid || (!answer.isPage && ![400, 404].includes(answer.status))) return listed
  log(type, '/models returned error, falling back to /messages probe')
  return classifyProbeResponse(await ask(`${root}/messages`, all, SHORT_CHAT))
}

/** No provider has this model: one that accepts the key refuses only the model, and nothing is to be paid. */
const PROBE_MODEL = 'validation-probe'
const SHORT_CHAT = { model: PROBE_MODEL, messages: [{ role: 'user', content: 'hi' }], max_tokens: 1 }

const bearer = (key: string): Headers => ({ Authorization: `Bearer ${key}` })

const log = (type: string, line: string) => logger.info(`[pendrix-validate] ${type} ${line}`)

/** The query may hold the key, and what stands before the host a password. */
const withoutSecrets = (url: string) => url.replace(/\?.*|(?<=\/\/)[^/]*@/g, '')

async function request(
  url: string,
  headers: Headers,
  body: object | undefined,
  fetch: Fetch,
): Promise<ProviderAnswer> {
  const response = await fetch(url, {
    headers: body ? { ...headers, 'Content-Type': 'application/json' } : headers,
    ...(body && { method: 'POST', body: JSON.stringify(body) }),
    signal: AbortSignal.timeout(ANSWER_LIMIT_MS),
  })
  const text = await response.text()
  return { status: response.status, data: parse(text), isPage: text.trimStart().startsWith('<') }
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return {}
  }
}

/** "fetch failed" tells nobody what to mend. The reason is its cause, with one error for each address of the host. */
function reasonOf(error: unknown): string {
  if (errorText(error) !== 'fetch failed') return errorText(error)
  const { cause } = error as Error
  return errorText(cause instanceof AggregateError ? cause.errors[0] : cause)
}

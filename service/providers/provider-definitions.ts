import {
  MINIMAX_CN_PLATFORM_URL,
  MINIMAX_CN_URL,
  MINIMAX_PLATFORM_URL,
  MINIMAX_URL,
  OPENAI_URL,
  OPENROUTER_URL,
  RUNTIME_DOCUMENTATION_URL,
  SITE_URL,
} from '#contract/build-settings'
import { PROVIDER_TYPES, type ProviderTypeId } from '#contract/provider-types'
import type { ProviderBackendConfig, ProviderDefinition } from '#contract/providers'

export const docsOf = (slug: string) => ({
  docsUrl: `${RUNTIME_DOCUMENTATION_URL}/providers/${slug}`,
  docsUrlZh: `${RUNTIME_DOCUMENTATION_URL}/zh-CN/providers/${slug}`,
})

const free = { input: 0, output: 0, cacheRead: 0, cacheWrite: 0 }
const kimiModel = (id: string, name: string) => ({
  id,
  name,
  reasoning: true,
  input: ['text', 'image'],
  cost: free,
  contextWindow: 262_144,
  maxTokens: 32_768,
  api: 'anthropic-messages',
})

/** What only the service process needs to know of a type of provider. */
type ServiceFacts = Partial<Omit<ProviderDefinition, 'id' | 'providerConfig'>> & {
  /** How the runtime reaches the provider; absent where the runtime knows it by itself. */
  backend?: Omit<ProviderBackendConfig, 'apiKeyEnv'>
} & ({ category: 'local' } | { category: 'official' | 'compatible' | 'custom'; envVar: string })

/** In the order in which the local HTTP API lists the types. */
const SERVICE_FACTS: Record<ProviderTypeId, ServiceFacts> = {
  anthropic: {
    model: 'Claude',
    category: 'official',
    envVar: 'ANTHROPIC_API_KEY',
    defaultModelId: 'claude-opus-4-6',
    ...docsOf('anthropic'),
  },
  openai: {
    model: 'GPT',
    category: 'official',
    envVar: 'OPENAI_API_KEY',
    ...docsOf('openai'),
    backend: { baseUrl: `${OPENAI_URL}/v1`, api: 'openai-responses' },
  },
  google: {
    model: 'Gemini',
    category: 'official',
    envVar: 'GEMINI_API_KEY',
    ...docsOf('google'),
  },
  openrouter: {
    model: 'Multi-Model',
    category: 'compatible',
    envVar: 'OPENROUTER_API_KEY',
    defaultModelId: 'anthropic/claude-opus-4.6',
    modelIdPlaceholder: 'anthropic/claude-opus-4.6',
    ...docsOf('openrouter'),
    backend: {
      baseUrl: `${OPENROUTER_URL}/api/v1`,
      api: 'openai-completions',
      headers: { 'HTTP-Referer': SITE_URL, 'X-Title': 'Kelvane' },
    },
  },
  ark: {
    model: 'Doubao',
    category: 'official',
    envVar: 'ARK_API_KEY',
    ...docsOf('volcengine'),
    backend: { baseUrl: PROVIDER_TYPES.ark.defaultBaseUrl, api: 'openai-completions' },
  },
  moonshot: {
    model: 'Kimi',
    category: 'official',
    envVar: 'MOONSHOT_API_KEY',
    ...docsOf('moonshot'),
    backend: {
      baseUrl: PROVIDER_TYPES.moonshot.defaultBaseUrl,
      api: 'openai-completions',
      models: [
        {
          id: 'kimi-k2.5',
          name: 'Kimi K2.5',
          reasoning: false,
          input: ['text'],
          cost: free,
          contextWindow: 256_000,
          maxTokens: 8192,
        },
      ],
    },
  },
  siliconflow: {
    model: 'Multi-Model',
    category: 'compatible',
    envVar: 'SILICONFLOW_API_KEY',
    backend: { baseUrl: PROVIDER_TYPES.siliconflow.defaultBaseUrl, api: 'openai-completions' },
  },
  'minimax-portal': {
    model: 'MiniMax',
    category: 'official',
    envVar: 'MINIMAX_API_KEY',
    apiKeyUrl: MINIMAX_PLATFORM_URL,
    ...docsOf('minimax'),
    backend: { baseUrl: `${MINIMAX_URL}/anthropic`, api: 'anthropic-messages' },
  },
  'minimax-portal-cn': {
    model: 'MiniMax',
    category: 'official',
    envVar: 'MINIMAX_CN_API_KEY',
    apiKeyUrl: MINIMAX_CN_PLATFORM_URL,
    ...docsOf('minimax'),
    backend: { baseUrl: `${MINIMAX_CN_URL}/anthropic`, api: 'anthropic-messages' },
  },
  modelstudio: {
    model: 'Qwen',
    category: 'official',
    envVar: 'MODELSTUDIO_API_KEY',
    ...docsOf('qwen'),
    backend: { baseUrl: PROVIDER_TYPES.modelstudio.defaultBaseUrl, api: 'openai-completions' },
  },
  ollama: {
    category: 'local',
    ...docsOf('ollama'),
  },
  custom: {
    category: 'custom',
    envVar: 'CUSTOM_API_KEY',
  },
  'kimi-coding': {
    model: 'Kimi Coding',
    category: 'official',
    envVar: 'KIMI_API_KEY',
    canonicalProviderKey: 'kimi',
    aliases: ['kimi', 'kimi-code'],
    ...docsOf('moonshot'),
    backend: {
      baseUrl: PROVIDER_TYPES['kimi-coding'].defaultBaseUrl,
      api: 'anthropic-messages',
      headers: { 'User-Agent': 'claude-code/0.1.0' },
      models: [kimiModel('kimi-code', 'Kimi Code'), kimiModel('k2p5', 'Kimi Code (legacy model id)')],
    },
  },
}

/** The types of provider as they are without an installed runtime. */
export const PROVIDER_DEFINITIONS: readonly ProviderDefinition[] = (
  Object.keys(SERVICE_FACTS) as ProviderTypeId[]
).map(id => {
  const { backend, ...facts } = SERVICE_FACTS[id]
  return {
    id,
    sourceKind: 'fallback',
    canonicalProviderKey: id,
    aliases: [],
    supportsMultipleAccounts: true,
    ...PROVIDER_TYPES[id],
    ...facts,
    ...(backend && { providerConfig: { ...backend, apiKeyEnv: facts.envVar ?? '' } }),
  }
})

import {
  ARK_DOCUMENTATION_URL,
  ARK_URL,
  KIMI_URL,
  MODELSTUDIO_URL,
  MOONSHOT_URL,
  SILICONFLOW_URL,
} from './build-settings'
import type { ProviderDefinition } from './providers'

type Known = 'name' | 'icon' | 'placeholder' | 'requiresApiKey' | 'supportedAuthModes'

const byKey = { requiresApiKey: true, supportedAuthModes: ['api_key'] } satisfies Partial<ProviderDefinition>
const byKeyOrBrowser = {
  requiresApiKey: true,
  isOAuth: true,
  supportsApiKey: true,
  supportedAuthModes: ['api_key', 'oauth_browser'],
  defaultAuthMode: 'api_key',
} satisfies Partial<ProviderDefinition>
const byCodeOrKey = {
  requiresApiKey: false,
  isOAuth: true,
  supportsApiKey: true,
  supportedAuthModes: ['oauth_device', 'api_key'],
  defaultAuthMode: 'oauth_device',
} satisfies Partial<ProviderDefinition>

/** The forms ask for this model only in developer mode; everybody else's accounts simply use it. */
const modelForDevelopers = (id: string) => ({
  defaultModelId: id,
  modelIdPlaceholder: id,
  showModelId: true,
  showModelIdInDevModeOnly: true,
})

/**
 * The types of model provider, with what the service process and the pages both need to know of them. Each side has a
 * table over the same keys for the rest: `service/providers/provider-definitions.ts` and
 * `ui/workbench/models/provider-catalogue.ts`.
 */
export const PROVIDER_TYPES = {
  anthropic: {
    name: 'Anthropic',
    icon: '🤖',
    placeholder: 'sk-ant-api03-...',
    ...byKey,
  },
  openai: {
    name: 'OpenAI',
    icon: '💚',
    placeholder: 'sk-proj-...',
    ...byKeyOrBrowser,
    ...modelForDevelopers('gpt-5.4'),
  },
  google: {
    name: 'Google',
    icon: '🔷',
    placeholder: 'AIza...',
    ...byKeyOrBrowser,
    ...modelForDevelopers('gemini-3-pro-preview'),
  },
  openrouter: {
    name: 'OpenRouter',
    icon: '🌐',
    placeholder: 'sk-or-v1-...',
    ...byKey,
    showModelId: true,
  },
  ark: {
    name: 'ByteDance Ark',
    icon: 'A',
    placeholder: 'your-ark-api-key',
    ...byKey,
    modelIdPlaceholder: 'ep-20260228000000-xxxxx',
    showModelId: true,
    showBaseUrl: true,
    defaultBaseUrl: `${ARK_URL}/api/v3`,
    codePlanPresetBaseUrl: `${ARK_URL}/api/coding/v3`,
    codePlanPresetModelId: 'ark-code-latest',
    codePlanDocsUrl: `${ARK_DOCUMENTATION_URL}/docs/82379/1928261?lang=zh`,
  },
  moonshot: {
    name: 'Moonshot (CN)',
    icon: '🌙',
    placeholder: 'sk-...',
    ...byKey,
    defaultModelId: 'kimi-k2.5',
    defaultBaseUrl: `${MOONSHOT_URL}/v1`,
  },
  siliconflow: {
    name: 'SiliconFlow (CN)',
    icon: '🌊',
    placeholder: 'sk-...',
    ...byKey,
    ...modelForDevelopers('deepseek-ai/DeepSeek-V3'),
    defaultBaseUrl: `${SILICONFLOW_URL}/v1`,
  },
  'minimax-portal': {
    name: 'MiniMax (Global)',
    icon: '☁️',
    placeholder: 'sk-...',
    ...byCodeOrKey,
    ...modelForDevelopers('MiniMax-M2.7'),
  },
  'minimax-portal-cn': {
    name: 'MiniMax (CN)',
    icon: '☁️',
    placeholder: 'sk-...',
    ...byCodeOrKey,
    ...modelForDevelopers('MiniMax-M2.7'),
  },
  modelstudio: {
    name: 'Model Studio',
    icon: '☁️',
    placeholder: 'sk-...',
    ...byKey,
    ...modelForDevelopers('qwen3.5-plus'),
    showBaseUrl: true,
    defaultBaseUrl: `${MODELSTUDIO_URL}/v1`,
    hidden: true,
  },
  ollama: {
    name: 'Ollama',
    icon: '🦙',
    placeholder: 'Not required',
    requiresApiKey: false,
    supportedAuthModes: ['local'],
    defaultAuthMode: 'local',
    modelIdPlaceholder: 'qwen3:latest',
    showModelId: true,
    showBaseUrl: true,
    defaultBaseUrl: 'http://localhost:11434/v1',
  },
  custom: {
    name: 'Custom',
    icon: '⚙️',
    placeholder: 'API key...',
    ...byKey,
    modelIdPlaceholder: 'your-provider/model-id',
    showModelId: true,
    showBaseUrl: true,
  },
  'kimi-coding': {
    name: 'Kimi Coding',
    icon: '🌙',
    placeholder: 'sk-...',
    ...byKey,
    defaultAuthMode: 'api_key',
    defaultModelId: 'kimi-code',
    modelIdPlaceholder: 'k2p5',
    showModelId: true,
    showBaseUrl: true,
    defaultBaseUrl: `${KIMI_URL}/coding/`,
  },
} satisfies Record<string, Partial<ProviderDefinition> & Required<Pick<ProviderDefinition, Known>>>

export type ProviderTypeId = keyof typeof PROVIDER_TYPES

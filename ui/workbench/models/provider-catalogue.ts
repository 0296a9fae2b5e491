import {
  ARK_DOCUMENTATION_URL,
  ARK_URL,
  DOCUMENTATION_URL,
  GOOGLE_AI_STUDIO_URL,
  MINIMAX_CN_PLATFORM_URL,
  MINIMAX_PLATFORM_URL,
  MODELSTUDIO_PLATFORM_URL,
  MODELSTUDIO_URL,
  MOONSHOT_URL,
  OPENAI_PLATFORM_URL,
  RUNTIME_DOCUMENTATION_URL,
  SILICONFLOW_URL,
} from '#contract/build-settings'
import type { ProviderDefinition } from '#contract/providers'

/** How the page offers a type of provider, and what its forms ask for. */
export type ProviderType = Pick<
  ProviderDefinition,
  | 'id'
  | 'name'
  | 'icon'
  | 'placeholder'
  | 'requiresApiKey'
  | 'isOAuth'
  | 'supportsApiKey'
  | 'defaultModelId'
  | 'showModelId'
  | 'showModelIdInDevModeOnly'
  | 'modelIdPlaceholder'
  | 'defaultBaseUrl'
  | 'showBaseUrl'
  | 'hidden'
  | 'apiKeyUrl'
  | 'docsUrl'
  | 'docsUrlZh'
  | 'codePlanPresetBaseUrl'
  | 'codePlanPresetModelId'
  | 'codePlanDocsUrl'
>

const keyOrSignIn = { isOAuth: true, supportsApiKey: true }
const model = (id: string) => ({ defaultModelId: id, modelIdPlaceholder: id, showModelId: true })
const modelForDevelopers = (id: string) => ({ ...model(id), showModelIdInDevModeOnly: true })
const docs = (page: string) => ({ docsUrl: `${RUNTIME_DOCUMENTATION_URL}/providers/${page}` })

export const PROVIDER_UI_CATALOGUE: readonly ProviderType[] = [
  {
    id: 'anthropic',
    name: 'Anthropic',
    icon: '🤖',
    placeholder: 'sk-ant-api03-...',
    requiresApiKey: true,
    ...docs('anthropic'),
  },
  {
    id: 'openai',
    name: 'OpenAI',
    icon: '💚',
    placeholder: 'sk-proj-...',
    requiresApiKey: true,
    ...keyOrSignIn,
    ...modelForDevelopers('gpt-5.4'),
    apiKeyUrl: `${OPENAI_PLATFORM_URL}/api-keys`,
  },
  {
    id: 'google',
    name: 'Google',
    icon: '🔷',
    placeholder: 'AIza...',
    requiresApiKey: true,
    ...keyOrSignIn,
    ...modelForDevelopers('gemini-3-pro-preview'),
    apiKeyUrl: `${GOOGLE_AI_STUDIO_URL}/app/apikey`,
  },
  {
    id: 'openrouter',
    name: 'OpenRouter',
    icon: '🌐',
    placeholder: 'sk-or-v1-...',
    requiresApiKey: true,
    ...model('openai/gpt-5.4'),
    ...docs('openrouter'),
  },
  {
    id: 'minimax-portal-cn',
    name: 'MiniMax (CN)',
    icon: '☁️',
    placeholder: 'sk-...',
    ...keyOrSignIn,
    ...modelForDevelopers('MiniMax-M2.7'),
    apiKeyUrl: MINIMAX_CN_PLATFORM_URL,
  },
  {
    id: 'moonshot',
    name: 'Moonshot (CN)',
    icon: '🌙',
    placeholder: 'sk-...',
    requiresApiKey: true,
    defaultModelId: 'kimi-k2.5',
    defaultBaseUrl: `${MOONSHOT_URL}/v1`,
    ...docs('moonshot'),
  },
  {
    id: 'siliconflow',
    name: 'SiliconFlow (CN)',
    icon: '🌊',
    placeholder: 'sk-...',
    requiresApiKey: true,
    ...modelForDevelopers('deepseek-ai/DeepSeek-V3'),
    defaultBaseUrl: `${SILICONFLOW_URL}/v1`,
    ...docs('siliconflow'),
  },
  {
    id: 'minimax-portal',
    name: 'MiniMax (Global)',
    icon: '☁️',
    placeholder: 'sk-...',
    ...keyOrSignIn,
    ...modelForDevelopers('MiniMax-M2.7'),
    apiKeyUrl: MINIMAX_PLATFORM_URL,
  },
  {
    id: 'modelstudio',
    name: 'Model Studio',
    icon: '☁️',
    placeholder: 'sk-...',
    requiresApiKey: true,
    ...modelForDevelopers('qwen3.5-plus'),
    defaultBaseUrl: `${MODELSTUDIO_URL}/v1`,
    showBaseUrl: true,
    hidden: true,
    apiKeyUrl: MODELSTUDIO_PLATFORM_URL,
  },
  {
    id: 'ark',
    name: 'ByteDance Ark',
    icon: 'A',
    placeholder: 'your-ark-api-key',
    requiresApiKey: true,
    showModelId: true,
    modelIdPlaceholder: 'ep-20260228000000-xxxxx',
    defaultBaseUrl: `${ARK_URL}/api/v3`,
    showBaseUrl: true,
    ...docs('volcengine'),
    codePlanPresetBaseUrl: `${ARK_URL}/api/coding/v3`,
    codePlanPresetModelId: 'ark-code-latest',
    codePlanDocsUrl: `${ARK_DOCUMENTATION_URL}/docs/82379/1928261?lang=zh`,
  },
  {
    id: 'ollama',
    name: 'Ollama',
    icon: '🦙',
    placeholder: 'Not required',
    showModelId: true,
    modelIdPlaceholder: 'qwen3:latest',
    defaultBaseUrl: 'http://localhost:11434/v1',
    showBaseUrl: true,
  },
  {
    id: 'custom',
    name: 'Custom',
    icon: '⚙️',
    placeholder: 'API key...',
    requiresApiKey: true,
    showModelId: true,
    modelIdPlaceholder: 'your-provider/model-id',
    showBaseUrl: true,
    docsUrl: `${DOCUMENTATION_URL}/custom-provider`,
    docsUrlZh: `${DOCUMENTATION_URL}/custom-provider#zh`,
  },
]

export const providerTypeOf = (vendorId: string): ProviderType | undefined =>
  PROVIDER_UI_CATALOGUE.find(({ id }) => id === vendorId)

export function getProviderDocsUrl(type: ProviderType | undefined, language: string): string | undefined {
  return (language.startsWith('zh') ? type?.docsUrlZh : undefined) ?? type?.docsUrl
}

export function shouldShowModelId(type: ProviderType | undefined, devModeUnlocked: boolean): boolean {
  return Boolean(type?.showModelId && (!type.showModelIdInDevModeOnly || devModeUnlocked))
}

const LOGOS = import.meta.glob<string>('./logos/*.svg', { eager: true, import: 'default' })
/** Several of a vendor's types share its logo. */
const LOGO_NAMES: Readonly<Record<string, string>> = {
  'volcengine-plan': 'ark',
  'kimi-coding': 'moonshot',
  'minimax-portal': 'minimax',
  'minimax-portal-cn': 'minimax',
  modelstudio: 'qwen',
  'qwen-portal': 'qwen',
}

export const getProviderIconUrl = (vendorId: string): string | undefined =>
  LOGOS[`./logos/${LOGO_NAMES[vendorId] ?? vendorId}.svg`]

import {
  DOCUMENTATION_URL,
  GOOGLE_AI_STUDIO_URL,
  MINIMAX_CN_PLATFORM_URL,
  MINIMAX_PLATFORM_URL,
  MODELSTUDIO_PLATFORM_URL,
  OPENAI_PLATFORM_URL,
  RUNTIME_DOCUMENTATION_URL,
} from '#contract/build-settings'
import { PROVIDER_TYPES, type ProviderTypeId } from '#contract/provider-types'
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

const docs = (page: string) => ({ docsUrl: `${RUNTIME_DOCUMENTATION_URL}/providers/${page}` })

/** The user can't add an account of this type here, only change one that the runtime's files hold. */
type NotOffered = 'kimi-coding'

/** What only the forms need to know, in the order in which they offer the types. */
const PAGE_FACTS: Record<Exclude<ProviderTypeId, NotOffered>, Partial<ProviderType>> = {
  anthropic: docs('anthropic'),
  openai: { apiKeyUrl: `${OPENAI_PLATFORM_URL}/api-keys` },
  google: { apiKeyUrl: `${GOOGLE_AI_STUDIO_URL}/app/apikey` },
  openrouter: {
    defaultModelId: 'openai/gpt-5.4',
    modelIdPlaceholder: 'openai/gpt-5.4',
    ...docs('openrouter'),
  },
  'minimax-portal-cn': { apiKeyUrl: MINIMAX_CN_PLATFORM_URL },
  moonshot: docs('moonshot'),
  siliconflow: docs('siliconflow'),
  'minimax-portal': { apiKeyUrl: MINIMAX_PLATFORM_URL },
  modelstudio: { apiKeyUrl: MODELSTUDIO_PLATFORM_URL },
  ark: docs('volcengine'),
  ollama: {},
  custom: {
    docsUrl: `${DOCUMENTATION_URL}/custom-provider`,
    docsUrlZh: `${DOCUMENTATION_URL}/custom-provider#zh`,
  },
}

export const PROVIDER_UI_CATALOGUE: readonly ProviderType[] = (
  Object.keys(PAGE_FACTS) as (keyof typeof PAGE_FACTS)[]
).map(id => ({ id, ...PROVIDER_TYPES[id], ...PAGE_FACTS[id] }))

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

import type { ProviderBackendConfig, ProviderDefinition } from '#contract/providers'
import { ownValue } from '../core/json-object'
import { logger } from '../core/logger'
import { getOpenClawDir } from '../runtime-files/folders'
import { PROVIDER_DEFINITIONS } from './provider-definitions'
import { refineDefinitions } from './runtime-catalogue'
import { readSignedInProviders, SIGNED_IN_PROVIDERS, type SignedInProvider } from './signed-in-providers'

/** Providers that the application doesn't offer, and the variables in which the runtime looks for their keys. */
const EXTRA_ENV_ONLY_PROVIDERS: Record<string, string> = {
  groq: 'GROQ_API_KEY',
  deepgram: 'DEEPGRAM_API_KEY',
  cerebras: 'CEREBRAS_API_KEY',
  xai: 'XAI_API_KEY',
  mistral: 'MISTRAL_API_KEY',
}

let definitions = PROVIDER_DEFINITIONS
let signedIn = SIGNED_IN_PROVIDERS
let load: Promise<void> | undefined

/** Waits for what the installed runtime knows about the providers. Until then the built-in definitions hold. */
export function ensureProviderDefinitionsLoaded(): Promise<void> {
  load ??= Promise.all([
    refineDefinitions(PROVIDER_DEFINITIONS, getOpenClawDir()),
    readSignedInProviders(getOpenClawDir()),
  ]).then(
    told => {
      ;[definitions, signedIn] = told
    },
    error => logger.warn('The installed runtime does not tell about its providers:', error),
  )
  return load
}

/** The types as built in, without the ways to sign in that the installed runtime can't use. */
export async function listProviderDefinitions(): Promise<ProviderDefinition[]> {
  await ensureProviderDefinitionsLoaded()
  return PROVIDER_DEFINITIONS.map(definition => {
    if (!getSignedInProvider(definition.id)?.isRefused) return definition
    const modes = definition.supportedAuthModes?.filter(mode => mode !== 'oauth_browser')
    return { ...definition, supportedAuthModes: modes }
  })
}

/** Finds a type of provider by its id, else by one of its other names. */
export function getProviderDefinition(type: string): ProviderDefinition | undefined {
  const hasName = ({ canonicalProviderKey, aliases }: ProviderDefinition) =>
    canonicalProviderKey === type || aliases?.includes(type)
  return definitions.find(({ id }) => id === type) ?? definitions.find(hasName)
}

export function getProviderConfig(type: string): ProviderBackendConfig | undefined {
  return getProviderDefinition(type)?.providerConfig
}

export function getProviderDefaultModel(type: string): string | undefined {
  return getProviderDefinition(type)?.defaultModelId
}

/** The environment variable that carries the type's key into the runtime. */
export function getProviderEnvVar(type: string): string | undefined {
  return getProviderDefinition(type)?.envVar ?? ownValue(EXTRA_ENV_ONLY_PROVIDERS, type)
}

/** The type's provider for users who sign in through their browser, if there is such a sign-in. */
export const getSignedInProvider = (type: string): SignedInProvider | undefined => ownValue(signedIn, type)

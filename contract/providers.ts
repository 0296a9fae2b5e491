export type ProviderAuthMode = 'api_key' | 'oauth_device' | 'oauth_browser' | 'local'

/** The user's account at a model provider. Its key or sign-in is kept apart. */
export interface ProviderAccount {
  id: string
  /** The type of provider, as the catalogue names it. */
  vendorId: string
  label: string
  authMode: ProviderAuthMode
  baseUrl?: string
  /** In the agent runtime's words: "openai-completions", "anthropic-messages" … */
  apiProtocol?: string
  headers?: Record<string, string>
  /** A model's id, or a reference: the provider's key in the runtime, a slash and the id. */
  model?: string
  fallbackModels?: string[]
  fallbackAccountIds?: string[]
  enabled: boolean
  isDefault: boolean
  metadata?: Record<string, unknown>
  /** ISO 8601, as is the next. */
  createdAt: string
  updatedAt: string
}

/** An account as the older requests spell it. */
export interface LegacyProviderConfig extends Omit<
  ProviderAccount,
  'vendorId' | 'label' | 'authMode' | 'fallbackAccountIds' | 'isDefault' | 'metadata'
> {
  name: string
  type: string
  fallbackProviderIds?: string[]
}

export interface KeyInfo {
  hasKey: boolean
  /** Enough of the key to recognise it; null without one. */
  keyMasked: string | null
}

export interface KeyValidationOptions {
  baseUrl?: string
  apiProtocol?: string
}

export interface KeyValidationResult {
  valid: boolean
  /** For the user. */
  error?: string
  /** The provider refused the key itself. */
  authFailure?: true
  /** Of the answer that decided. */
  status?: number
}

/** A model as the agent runtime describes it, with every field we don't know. */
export interface CatalogModel {
  id: string
  name: string
  [field: string]: unknown
}

/** What the runtime needs to call a type of provider. */
export interface ProviderBackendConfig {
  baseUrl: string
  api: string
  /** The environment variable that carries the key. */
  apiKeyEnv: string
  headers?: Record<string, string>
  /** Sends the key as a bearer token. */
  authHeader?: boolean
  models?: CatalogModel[]
}

/** A type of provider. */
export interface ProviderDefinition {
  id: string
  name: string
  icon?: string
  /** Hint in the key's field. */
  placeholder?: string
  /** The family of models, shown under the name. */
  model?: string
  requiresApiKey?: boolean
  /** There is a way to sign in, with which a key may or may not be taken as well. */
  isOAuth?: boolean
  supportsApiKey?: boolean
  category?: 'official' | 'compatible' | 'local' | 'custom'
  /** The environment variable that carries the key into the runtime. */
  envVar?: string
  defaultModelId?: string
  modelIdPlaceholder?: string
  showModelId?: boolean
  showModelIdInDevModeOnly?: boolean
  showBaseUrl?: boolean
  defaultBaseUrl?: string
  apiKeyUrl?: string
  supportedAuthModes?: ProviderAuthMode[]
  defaultAuthMode?: ProviderAuthMode
  supportsMultipleAccounts?: boolean
  docsUrl?: string
  docsUrlZh?: string
  codePlanPresetBaseUrl?: string
  codePlanPresetModelId?: string
  codePlanDocsUrl?: string
  providerConfig?: ProviderBackendConfig
  /** No longer offered; the note tells why. */
  hidden?: boolean
  statusNote?: string
  /** Built in, or refined from the installed runtime's documents or catalogue, and from which version. */
  sourceKind?: 'fallback' | 'docs' | 'catalog'
  sourceVersion?: string
  canonicalProviderKey?: string
  aliases?: string[]
}

/** Whose sign-in an event is about. */
export interface SignInSubject {
  /** The type of provider. */
  provider: string
  accountId: string
}

/** What the user needs for a sign-in that is under way: a code to confirm, or a place to get one to paste. */
export type SignInPrompt =
  | { verificationUri: string; userCode: string; expiresIn: number }
  | { mode: 'manual'; authorizationUrl: string; message: string }

export interface SignInOptions {
  /** The account that signs in, an existing one or a new one. */
  accountId?: string
  label?: string
}

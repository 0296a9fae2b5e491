export type ProviderAuthMode = 'api_key' | 'oauth_device' | 'oauth_browser' | 'local'

/** The user's account at a model provider. Its key, or the tokens of its sign-in, are stored apart from it. */
export interface ProviderAccount {
  id: string
  /** The type of provider: "openai", "custom" … */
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
  /** In ISO 8601, like `updatedAt`. */
  createdAt: string
  updatedAt: string
}

/** An account with the field names of the older requests. */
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
  /** The key with most of its letters hidden; null without a key. */
  keyMasked: string | null
}

export interface KeyValidationOptions {
  /** Without one, an account's own address is asked; an empty one stands for its provider's. */
  baseUrl?: string
  apiProtocol?: string
  /** The key is for an account that doesn't exist yet: no stored account's address gets it. */
  isNew?: boolean
}

export interface KeyValidationResult {
  valid: boolean
  /** Why the key can't be used, in words for the user. */
  error?: string
  /** The provider refused the key itself. */
  authFailure?: true
  /** The HTTP status of the answer that decided. */
  status?: number
}

/** A model as the agent runtime describes it. Fields that we don't know are kept. */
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
  /** The key is sent as a bearer token. */
  authHeader?: boolean
  models?: CatalogModel[]
}

/** What is known of a type of provider. */
export interface ProviderDefinition {
  id: string
  name: string
  icon?: string
  /** The hint in an empty field for the key. */
  placeholder?: string
  /** The family of models, shown under the name. */
  model?: string
  requiresApiKey?: boolean
  /** Users can sign in at the provider; `supportsApiKey` tells whether they can use a key instead. */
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
  /** The type is no longer offered; `statusNote` tells why. */
  hidden?: boolean
  statusNote?: string
  /** Whether these facts are built in ("fallback") or come from the installed runtime. */
  sourceKind?: 'fallback' | 'docs' | 'catalog'
  sourceVersion?: string
  canonicalProviderKey?: string
  aliases?: string[]
}

/** The sign-in that an event is about. */
export interface SignInSubject {
  /** The type of provider. */
  provider: string
  accountId: string
}

/** What a sign-in asks of the user: to confirm a code on the provider's page, or to paste one that the page gives. */
export type SignInPrompt =
  | { verificationUri: string; userCode: string; expiresIn: number }
  | { mode: 'manual'; authorizationUrl: string; message: string }

export interface SignInOptions {
  /** The account that signs in. An id that no account has yet makes a new one. */
  accountId?: string
  label?: string
}

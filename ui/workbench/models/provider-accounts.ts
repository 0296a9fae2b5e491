import type { ProviderAccount, ProviderDefinition } from '#contract/providers'
import type { ProviderType } from './provider-catalogue'
import type { ListedAccount } from './provider-store'

/** An account with what is known of its type of provider. */
export interface ProviderAccountRow {
  account: ListedAccount
  vendor: ProviderDefinition | undefined
}

/** The default account first, then those changed last. */
export function buildProviderAccountRows(
  accounts: readonly ListedAccount[],
  vendors: readonly ProviderDefinition[],
  defaultAccountId: string | undefined,
): ProviderAccountRow[] {
  const isDefault = ({ id }: ListedAccount) => Number(id === defaultAccountId)
  return accounts
    .toSorted((a, b) => isDefault(b) - isDefault(a) || b.updatedAt.localeCompare(a.updatedAt))
    .map(account => ({ account, vendor: vendors.find(({ id }) => id === account.vendorId) }))
}

/** Whether agents can use an account that has signed in at the provider. */
export const takesSignIns = (vendor: ProviderDefinition | undefined): boolean =>
  vendor?.supportedAuthModes?.some(mode => mode.startsWith('oauth')) ?? true

export const hasConfiguredCredentials = (
  { authMode, hasKey }: ListedAccount,
  vendor: ProviderDefinition | undefined,
): boolean => (authMode.startsWith('oauth') ? takesSignIns(vendor) : authMode !== 'api_key' || hasKey)

export const isMinimax = (vendorId: string): boolean => vendorId.startsWith('minimax-portal')

/** Whether the user can add an account of this type. */
export function isOffered(
  { id, hidden }: ProviderType,
  accounts: readonly ProviderAccount[],
  vendors: readonly ProviderDefinition[],
): boolean {
  if (hidden) return false
  // The runtime has one place for MiniMax's two regions.
  if (isMinimax(id)) return !accounts.some(({ vendorId }) => isMinimax(vendorId))
  const vendor = vendors.find(one => one.id === id)
  const canRepeat = vendor ? vendor.supportsMultipleAccounts : id === 'custom'
  return canRepeat === true || !accounts.some(({ vendorId }) => vendorId === id)
}

/** Accounts get random ids where the user can have several of a type. */
export const buildProviderAccountId = (vendorId: string, vendors: readonly ProviderDefinition[]): string =>
  vendors.some(({ id, supportsMultipleAccounts }) => id === vendorId && supportsMultipleAccounts)
    ? `${vendorId}-${crypto.randomUUID()}`
    : vendorId

/** Stored in the place of a key, for which a server on this computer doesn't ask. */
const OLLAMA_KEY = 'ollama-local'

export const resolveProviderApiKey = (vendorId: string, text: string): string | undefined =>
  text.trim() || (vendorId === 'ollama' ? OLLAMA_KEY : undefined)

export type Protocol = 'openai-completions' | 'openai-responses' | 'anthropic-messages'

export const usesProtocol = (vendorId: string): boolean => vendorId === 'custom' || vendorId === 'ollama'

const isUserAgent = (name: string) => name.toLowerCase() === 'user-agent'

export const getUserAgentHeader = (headers: ProviderAccount['headers'] = {}): string =>
  Object.entries(headers).find(([name]) => isUserAgent(name))?.[1] ?? ''

/** An empty text removes the header. */
export function withUserAgentHeader(
  headers: ProviderAccount['headers'] = {},
  text: string,
): Record<string, string> {
  const others = Object.entries(headers).filter(([name]) => !isUserAgent(name))
  return { ...Object.fromEntries(others), ...(text.trim() && { 'User-Agent': text.trim() }) }
}

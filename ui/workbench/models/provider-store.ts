import { errorText } from '#contract/error-text'
import type {
  KeyInfo,
  KeyValidationOptions,
  KeyValidationResult,
  ProviderAccount,
  ProviderDefinition,
} from '#contract/providers'
import { create } from 'zustand'
import { combine } from 'zustand/middleware'
import { callRoute } from '../../base/host/host-api'
import { listLoader, notLoaded } from '../list-loader'

/** Of its key the page knows only that it's there, and enough to recognise it. */
export type ListedAccount = ProviderAccount & KeyInfo

const initial = {
  accounts: [] as readonly ListedAccount[],
  /** The types of provider, as the service process knows them. */
  vendors: [] as readonly ProviderDefinition[],
  defaultAccountId: undefined as string | undefined,
  ...notLoaded,
}

/** The user's accounts at model providers, as they were last heard of. */
export const useProviderStore = create(
  combine(initial, (set, get) => {
    /** The accounts alone matter: without the rest there is still something to show. */
    async function loadSnapshot() {
      const [accounts, vendors, { accountId }] = await Promise.all([
        callRoute<ListedAccount[]>('GET', '/api/provider-accounts'),
        callRoute<ProviderDefinition[]>('GET', '/api/provider-vendors').catch((error: unknown) => {
          console.warn('[providers] Failed to fetch the types of provider:', error)
          return get().vendors
        }),
        callRoute<{ accountId?: string | null }>('GET', '/api/provider-accounts/default').catch(
          (error: unknown) => {
            console.warn('[providers] Failed to fetch the default account:', error)
            return { accountId: get().defaultAccountId }
          },
        ),
      ])
      return { accounts, vendors, defaultAccountId: accountId ?? undefined }
    }

    const refreshProviderSnapshot = listLoader({
      list: () => get().accounts,
      load: loadSnapshot,
      take: snapshot => set(snapshot),
      set,
    })

    /** What was refused may still have been stored: the runtime can fail to take it up. */
    async function change(method: 'POST' | 'PUT' | 'DELETE', path: string, body?: object): Promise<void> {
      try {
        await callRoute(method, path, body)
      } finally {
        await refreshProviderSnapshot()
      }
    }

    return {
      init: refreshProviderSnapshot,
      refreshProviderSnapshot,
      createAccount: (account: ProviderAccount, apiKey?: string) =>
        change('POST', '/api/provider-accounts', { account, apiKey }),
      updateAccount: (id: string, updates: Partial<ProviderAccount>, apiKey?: string) =>
        change('PUT', pathOf(id), { updates, apiKey }),
      removeAccount: (id: string) => change('DELETE', pathOf(id)),
      setDefaultAccount: async (accountId: string) => {
        await callRoute('PUT', '/api/provider-accounts/default', { accountId })
        const accounts = get().accounts.map(one => ({ ...one, isDefault: one.id === accountId }))
        set({ defaultAccountId: accountId, accounts })
      },
      /** Asks the provider about a key, of an account or of a type. What goes wrong on the way is its `error`. */
      validateAccountApiKey: async (
        providerId: string,
        apiKey: string,
        options: KeyValidationOptions = {},
      ): Promise<KeyValidationResult> => {
        try {
          const question = { providerId, apiKey: apiKey.trim(), options }
          return await callRoute<KeyValidationResult>('POST', '/api/providers/validate', question)
        } catch (error) {
          return { valid: false, error: errorText(error) }
        }
      },
    }
  }),
)

const pathOf = (id: string) => `/api/provider-accounts/${encodeURIComponent(id)}`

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

/** A listed account comes without its key: only whether there is one, and a few of its letters. */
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
    /** Adding an account needs the types of provider, also while the accounts can't be listed. */
    const loadVendors = () =>
      callRoute('GET /api/provider-vendors').then(
        vendors => set({ vendors }),
        (error: unknown) => console.warn('[providers] Failed to fetch the types of provider:', error),
      )

    /** Fails only without the accounts. When the types can't be loaded, the last known ones stay. */
    async function loadSnapshot() {
      const [accounts] = await Promise.all([callRoute('GET /api/provider-accounts'), loadVendors()])
      // The stored default may be an account that the agent runtime no longer knows, and isn't listed then.
      return { accounts, defaultAccountId: accounts.find(({ isDefault }) => isDefault)?.id }
    }

    const refreshProviderSnapshot = listLoader({
      list: () => get().accounts,
      load: loadSnapshot,
      take: snapshot => set(snapshot),
      set,
    })

    /** Loads the accounts again even after an error: the change may be stored, and only the runtime's files lack it. */
    async function change(request: Promise<object>): Promise<void> {
      try {
        await request
      } finally {
        await refreshProviderSnapshot()
      }
    }

    return {
      init: refreshProviderSnapshot,
      refreshProviderSnapshot,
      createAccount: (account: ProviderAccount, apiKey?: string) =>
        change(callRoute('POST /api/provider-accounts', { body: { account, apiKey } })),
      updateAccount: (id: string, updates: Partial<ProviderAccount>, apiKey?: string) =>
        change(callRoute('PUT /api/provider-accounts/*', { at: [id], body: { updates, apiKey } })),
      removeAccount: (id: string) => change(callRoute('DELETE /api/provider-accounts/*', { at: [id] })),
      setDefaultAccount: (accountId: string) =>
        change(callRoute('PUT /api/provider-accounts/default', { body: { accountId } })),
      /** Asks the provider whether it takes a key. `providerId` names an account or a type of provider. */
      validateAccountApiKey: async (
        providerId: string,
        apiKey: string,
        options: KeyValidationOptions = {},
      ): Promise<KeyValidationResult> => {
        try {
          const question = { providerId, apiKey: apiKey.trim(), options }
          return await callRoute('POST /api/providers/validate', { body: question })
        } catch (error) {
          return { valid: false, error: errorText(error) }
        }
      },
    }
  }),
)

import type { ProviderAccount } from '#contract/providers'
import { toast } from '../../base/chrome/toast'
import { errorWords, isReason } from '../../base/host/error-words'
import { getTranslator } from '../../base/i18n/i18n'
import { withLabel } from '../../base/i18n/with-label'
import { buildProviderAccountId, resolveProviderApiKey } from './provider-accounts'
import { useProviderStore } from './provider-store'

type Fields = Pick<ProviderAccount, 'label' | 'authMode'> & Partial<ProviderAccount>

const MAX_DRAWS = 100

/**
 * Prepares a new account. After a failure `add` can be called again and uses the same id: the account may have been
 * stored before something else failed.
 */
export function prepareAccount(vendorId: string) {
  const store = useProviderStore.getState
  const drawId = () => buildProviderAccountId(vendorId, store().vendors)
  let id = drawId()

  async function create(fields: Fields, apiKey: string | undefined): Promise<void> {
    const now = new Date().toISOString()
    const account = { vendorId, enabled: true, isDefault: false, createdAt: now, updatedAt: now, ...fields }
    for (let draws = 1; ; draws++) {
      try {
        return await store().createAccount({ ...account, id }, apiKey)
      } catch (error) {
        // The runtime tells apart only a few hundred custom providers: another id may be free.
        if (draws === MAX_DRAWS || !isReason(error, 'runtimeKeyTaken')) throw error
        id = drawId()
      }
    }
  }

  return {
    /** The first account becomes the default. If that fails, the account is there all the same. */
    add: async (fields: Fields, apiKey: string) => {
      await create(fields, resolveProviderApiKey(vendorId, apiKey))
      if (store().defaultAccountId) return
      await store()
        .setDefaultAccount(id)
        .catch((error: unknown) => {
          const t = getTranslator('settings')
          toast.error(withLabel(t('aiProviders.toast.failedDefault'), errorWords(error)))
        })
    },
  }
}

import { holderOf } from './key-holders'
import { getProviderEnvVar } from './provider-catalogue'
import { apiKeyOf } from './provider-secret'
import { readProviders } from './provider-store'
import { runtimeKeyOf } from './runtime-provider'

/** The keys that the runtime uses, by the environment variables in which it looks for them. */
export async function loadProviderEnv(): Promise<{
  providerEnv: Record<string, string>
  loadedProviderKeyCount: number
}> {
  const providers = readProviders()
  const inUse = providers.accounts.filter(account => holderOf(runtimeKeyOf(account), providers) === account)
  // Accounts with different runtime keys may share a variable, which then holds the key of the last one.
  inUse.sort((a, b) => Number(a.isDefault) - Number(b.isDefault) || (a.createdAt < b.createdAt ? -1 : 1))
  const providerEnv: Record<string, string> = {}
  for (const account of inUse) {
    const apiKey = apiKeyOf(providers.secretOf(account.id))
    for (const name of [account.vendorId, runtimeKeyOf(account)]) {
      const variable = getProviderEnvVar(name)
      if (apiKey && variable) providerEnv[variable] = apiKey
    }
  }
  return { providerEnv, loadedProviderKeyCount: Object.keys(providerEnv).length }
}

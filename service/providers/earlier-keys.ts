import type { ProviderAccount } from '#contract/providers'
import { findObject, type JsonObject } from '../core/json-object'
import { readAgentModels } from './agent-models'
import { profileIdOf } from './auth-profiles'
import { accountsAt, holderOf, mayBeMixedUp, stateOf } from './key-holders'
import { readableConfig, type RuntimeFiles } from './openclaw-providers'
import { unlistedModelsOf } from './provider-entries'
import { apiKeyOf } from './provider-secret'
import { changeProviders, type KeyState, type Providers } from './provider-store'
import { providerEntryOf, runtimeKeyOf } from './runtime-provider'

/**
 * An earlier version wrote the keys of all accounts into the runtime's files at each start, and an account's address when
 * it was saved. Where accounts share a runtime key, the files hold what was written last, whichever is the default. This
 * looks once whose things these are, and notes those that have to give way to the holder's.
 */
export async function settleSharedKeys(providers: Providers, files: RuntimeFiles): Promise<Providers> {
  // What somebody else has written can't be told from a key that can't be read now.
  const isReadable = (key: string) => !accountsAt(key, providers).some(({ id }) => providers.isLocked(id))
  const keys = [...new Set(providers.accounts.map(runtimeKeyOf))].filter(
    key => mayBeMixedUp(key, providers) && isReadable(key),
  )
  if (keys.length === 0 || files.config instanceof Error) return providers
  const models = new Map<string, JsonObject | undefined>()
  for (const id of files.agentIds) models.set(id, await readAgentModels(id))
  const states = keys.flatMap(key => {
    const holder = holderOf(key, providers)
    return holder ? [[key, stateLeftTo(holder, providers, files, models)] as const] : []
  })
  return changeProviders(providers, { runtimeKeys: Object.fromEntries(states) })
}

/**
 * Notes as lacking whatever the files hold of another account than the holder. If they hold anything that belongs to none of
 * the accounts, all of it stays: somebody may have written it by hand, and a sign-in's only tokens may be there.
 */
function stateLeftTo(
  holder: ProviderAccount,
  providers: Providers,
  files: RuntimeFiles,
  models: Map<string, JsonObject | undefined>,
): KeyState {
  const { agentIds, profiles, brokenIds } = files
  const key = runtimeKeyOf(holder)
  const state = stateOf(key, holder, providers)
  const sharing = accountsAt(key, providers)

  const entry = findObject(readableConfig(files), 'models', 'providers', key) ?? {}
  const modelsOf = (agentId: string) => findObject(models.get(agentId), key) ?? {}
  const credentialsOf = (agentId: string) => {
    const profile = findObject(profiles.get(agentId), profileIdOf(key))
    // A sign-in has tokens instead of a key.
    return profile ? { apiKey: profile.key ?? null } : {}
  }
  const isCertain =
    sharing.every(({ id }) => apiKeyOf(providers.secretOf(id))) &&
    agentIds.every(id => (profiles.has(id) || brokenIds.includes(id)) && models.get(id)) &&
    [entry, ...agentIds.map(modelsOf), ...agentIds.map(credentialsOf)].every(ownedBy(sharing, providers))
  if (!isCertain) return state

  const isHolders = ownedBy([holder], providers)
  const lacksModel = holder.isDefault && unlistedModelsOf(entry, holder, providers).length > 0
  // The runtime knows the provider of an account without an address by itself; another's would be in the way.
  const lacking = providerEntryOf(holder, providers.secretOf(holder.id)) ? 'changed' : 'former'
  return {
    ...state,
    staleAgents: agentIds.filter(id => !isHolders(credentialsOf(id))),
    staleModels: agentIds.filter(id => !isHolders(modelsOf(id))),
    entry: isHolders(entry) ? (lacksModel ? 'models' : 'written') : lacking,
  }
}

/** Tells whether an address and a key are those of one of these accounts. */
export function ownedBy(accounts: ProviderAccount[], providers: Providers) {
  const known: unknown[] = accounts.flatMap(account => {
    const secret = providers.secretOf(account.id)
    const entry = providerEntryOf(account, secret)
    return [entry?.baseUrl, entry?.apiKey, apiKeyOf(secret)]
  })
  return ({ baseUrl, apiKey }: JsonObject): boolean => {
    // A catalogue's address was written as it is, with its final slash.
    const address = typeof baseUrl === 'string' ? baseUrl.replace(/\/+$/, '') : baseUrl
    return [address, apiKey].every(value => value === undefined || known.includes(value))
  }
}

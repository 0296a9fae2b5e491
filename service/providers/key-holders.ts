import { isDeepStrictEqual } from 'node:util'
import type { ProviderAccount } from '#contract/providers'
import { findObject } from '../core/json-object'
import type { OpenClawConfig } from '../runtime-files/openclaw-config'
import { profileIdOf, secretIn } from './auth-profiles'
import { defaultModelOf, isGone, readableConfig, type RuntimeFiles } from './openclaw-providers'
import { apiKeyOf, hasSameSubject, isRenewed, type ProviderSecret } from './provider-secret'
import { changeProviders, type KeyState, type Providers, type SetAside } from './provider-store'
import { isMinimax, modelIdOf, providerEntryOf, runtimeKeyOf, takesKeyFromModels } from './runtime-provider'

/*
 * Several accounts may share a runtime key, but the runtime's files have room for one of them: the key's holder. These
 * rules say who that is, and what the files lack of it. They only answer changed accounts, which others store and then
 * write into the files.
 */

/** The account whose credentials the runtime's files hold under a runtime key. */
export function holderOf(key: string, providers: Providers): ProviderAccount | undefined {
  const sharing = accountsAt(key, providers)
  const recorded = sharing.find(({ id }) => id === providers.runtimeKeys[key]?.holder)
  return sharing.find(({ isDefault }) => isDefault) ?? recorded ?? savedLast(sharing, providers)
}

/** An account without key or sign-in gives way to one that has it. */
export function savedLast(accounts: ProviderAccount[], providers: Providers): ProviderAccount | undefined {
  const usable = accounts.filter(account => isUsable(account, providers))
  return (usable.length > 0 ? usable : accounts).reduce<ProviderAccount | undefined>(
    (last, account) => (last && last.updatedAt > account.updatedAt ? last : account),
    undefined,
  )
}

export const isUsable = ({ id, authMode }: ProviderAccount, providers: Providers): boolean =>
  authMode === 'oauth_device' || providers.secretOf(id) !== undefined

export const accountsAt = (key: string, { accounts }: Providers) =>
  accounts.filter(account => runtimeKeyOf(account) === key)

/**
 * Several accounts of an earlier version share the key, and nobody has looked yet whose things the runtime's files hold
 * there. Accounts that were made for somebody's entry in the files name their key, and don't count.
 */
export const mayBeMixedUp = (key: string, providers: Providers): boolean =>
  !providers.runtimeKeys[key] &&
  accountsAt(key, providers).filter(({ metadata }) => !metadata?.runtimeKey).length > 1

export const findAccount = ({ accounts }: Providers, accountId: string | undefined) =>
  accounts.find(({ id }) => id === accountId)

export const defaultOf = (providers: Providers) => findAccount(providers, providers.defaultAccountId)

export const isStale = (state: KeyState | undefined): boolean =>
  state !== undefined &&
  (state.staleAgents.length > 0 || state.staleModels.length > 0 || state.entry !== 'written')

/** The runtime's files still hold something of an account that has been deleted. */
export const waitsForDeletion = (key: string, providers: Providers): boolean =>
  isStale(providers.runtimeKeys[key]) && accountsAt(key, providers).length === 0

/**
 * Takes the tokens that the runtime has renewed back into the accounts to which they belong. The agents that have older
 * ones, or a broken file, become stale. Where nothing can be encrypted, the tokens stay in the files.
 */
export function takeBackTokens(providers: Providers, files: RuntimeFiles): Providers {
  let result = providers
  for (const { key, holder, state } of heldKeys(providers)) {
    const newest = newestSecretOf(holder, providers, files)
    if (!newest) continue
    const isOwed = files.brokenIds.some(id => !state.staleAgents.includes(id))
    if (!isOwed && isDeepStrictEqual(newest, providers.secretOf(holder.id))) continue
    try {
      result = changeProviders(result, {
        secrets: { [holder.id]: newest },
        runtimeKeys: { [key]: withMissing(key, state, newest, files) },
      })
    } catch {
      // The system has no secure storage at present.
    }
  }
  return result
}

/** The runtime keys whose holder is certain, each with what the files lack of it. */
const heldKeys = (providers: Providers): { key: string; holder: ProviderAccount; state: KeyState }[] =>
  [...new Set(providers.accounts.map(runtimeKeyOf))].flatMap(key => {
    const holder = mayBeMixedUp(key, providers) ? undefined : holderOf(key, providers)
    return holder ? [{ key, holder, state: stateOf(key, holder, providers) }] : []
  })

/** What the files lack of a holder: nothing, unless something else is recorded. */
export const stateOf = (key: string, holder: ProviderAccount, { runtimeKeys }: Providers): KeyState => ({
  ...(runtimeKeys[key] ?? { staleAgents: [], staleModels: [], entry: 'written' }),
  holder: holder.id,
})

/** The holder's credentials with the newest tokens that the agents have, or what they have of a holder without any. */
export function newestSecretOf(
  holder: ProviderAccount,
  providers: Providers,
  { profiles, listedIds }: RuntimeFiles,
  key = runtimeKeyOf(holder),
): ProviderSecret | undefined {
  const stale = providers.runtimeKeys[key]?.staleAgents ?? []
  const stored = providers.secretOf(holder.id)
  // Agents that aren't listed may have renewed the holder's tokens, but give it none of their own.
  const sources = [...profiles.keys()].filter(id => stored ?? listedIds.includes(id))
  const copies = sources.flatMap(id => {
    const copy = secretIn(findObject(profiles.get(id), profileIdOf(key)))
    // A stale agent has somebody else's, unless it did get the holder's tokens and only the runtime's answer was lost.
    return copy && (!stale.includes(id) || hasSameSubject(stored, copy)) ? copy : []
  })
  return copies.reduce<ProviderSecret | undefined>(
    (newest, copy) => (!newest || isRenewed(newest, copy) ? { ...newest, ...copy } : newest),
    stored,
  )
}

/** Adds the agents that have no credentials for the provider, or older tokens of the same sign-in. */
function withMissing(
  key: string,
  state: KeyState,
  secret: ProviderSecret,
  { profiles, brokenIds }: RuntimeFiles,
): KeyState {
  const profileOf = (agentId: string) => findObject(profiles.get(agentId), profileIdOf(key))
  const agents = [...profiles.keys(), ...brokenIds]
  const without = agents.filter(id => !profileOf(id))
  const outdated = agents.filter(id => {
    const copy = secretIn(profileOf(id))
    return copy && isRenewed(copy, secret)
  })
  return {
    ...state,
    staleAgents: [...new Set([...state.staleAgents, ...without, ...outdated])],
    // An agent that had no credentials may still know a former address.
    staleModels: [...new Set([...state.staleModels, ...without])],
  }
}

/** What only a launch of the gateway makes up for: agents without credentials, and providers of which nothing is left. */
export function findMissing(providers: Providers, files: RuntimeFiles): Providers {
  const runtimeKeys: Record<string, KeyState> = {}
  for (const { key, holder, state: known } of heldKeys(providers)) {
    const secret = providers.secretOf(holder.id)
    // Newer tokens that can't be stored stay in the files.
    const isNewest = secret && isDeepStrictEqual(secret, newestSecretOf(holder, providers, files))
    const state = isNewest ? withMissing(key, known, secret, files) : known
    const isOwed = state.entry === 'written' && hasSecret(holder, providers)
    runtimeKeys[key] = isOwed && isGone(holder, files, providers) ? { ...state, entry: 'changed' } : state
  }
  return changeProviders(providers, { runtimeKeys })
}

/**
 * Adds what went with a file that was deleted, restored or damaged: `openclaw.json`, or the `models.json` of the agents in
 * `withoutModels`. A change of an account looks for that as well as a launch, since the first new entry in such a file
 * would hide that all others are gone.
 */
export function findLost(providers: Providers, files: RuntimeFiles, withoutModels: string[]): Providers {
  let result = providers
  for (const { key, holder, state: known } of heldKeys(providers)) {
    // An account of which nothing is left gives way to the next one that is saved, unless a launch comes first.
    if (isGone(holder, files, providers)) continue
    const lost = takesKeyFromModels(holder) ? withoutModels : []
    const staleModels = [...new Set([...known.staleModels, ...lost])]
    const entry = isEntryLost(holder, files, providers) ? 'changed' : known.entry
    if (entry === known.entry && staleModels.length === known.staleModels.length) continue
    result = changeProviders(result, { runtimeKeys: { [key]: { ...known, staleModels, entry } } })
  }
  return withLostDefaultModel(result, files)
}

function withLostDefaultModel(providers: Providers, files: RuntimeFiles): Providers {
  const { config } = files
  const present = defaultOf(providers)
  if (!present || config instanceof Error || defaultModelOf(config)) return providers
  // The default model of a provider that stays away would bring it back at the next launch.
  const isWritten = stateOf(runtimeKeyOf(present), present, providers).entry === 'written'
  if (isWritten && (lacksEntry(present, files, providers) || isGone(present, files, providers)))
    return providers
  const { staleDefaultModel: stale } = providers
  const hasFallbacks = findObject(config, 'agents', 'defaults', 'model')?.fallbacks
  const lost = (['primary', 'fallbacks'] as const).filter(part => part === 'primary' || !hasFallbacks)
  if (lost.every(part => stale.includes(part))) return providers
  return changeProviders(providers, { staleDefaultModel: [...new Set([...stale, ...lost])] })
}

/** An account without a key or sign-in of its own stands for somebody else's entry, which may have been removed. */
export const hasSecret = ({ id }: ProviderAccount, providers: Providers): boolean =>
  providers.isLocked(id) || providers.secretOf(id) !== undefined

/** Also while the system's secure storage is locked, when only the account tells a key from the tokens of a sign-in. */
export const hasStoredKey = ({ id, authMode }: ProviderAccount, providers: Providers): boolean =>
  providers.isLocked(id)
    ? authMode === 'api_key' || authMode === 'local'
    : apiKeyOf(providers.secretOf(id)) !== undefined

/**
 * Tells an entry that got lost from one that somebody has taken out: with it, all others are gone, or the default model
 * still needs it.
 */
function isEntryLost(holder: ProviderAccount, files: RuntimeFiles, providers: Providers): boolean {
  const key = runtimeKeyOf(holder)
  const isWritten = stateOf(key, holder, providers).entry === 'written'
  if (!isWritten || !hasSecret(holder, providers) || !lacksEntry(holder, files, providers)) return false
  const config = readableConfig(files)
  const { providers: entries = null } = findObject(config, 'models') ?? {}
  return entries === null || modelIdOf(key, defaultModelOf(config)) !== undefined
}

/** The runtime doesn't know the account's provider by itself, and `openclaw.json` doesn't name it either. */
export function lacksEntry(
  account: ProviderAccount,
  { config }: RuntimeFiles,
  providers: Providers,
): boolean {
  if (config instanceof Error) return false
  const entries = findObject(config, 'models', 'providers') ?? {}
  const isNeeded = providerEntryOf(account, providers.secretOf(account.id)) !== undefined
  return isNeeded && !Object.hasOwn(entries, runtimeKeyOf(account))
}

/** The runtime's files may hold former things under the account's runtime key, but nothing of the account. */
export const nothingWritten = ({ id }: ProviderAccount, { agentIds }: RuntimeFiles): KeyState => ({
  holder: id,
  staleAgents: agentIds,
  staleModels: agentIds,
  entry: 'changed',
})

/** The account that becomes the default when there is none. */
export const newDefaultOf = (providers: Providers, config: OpenClawConfig) =>
  defaultOf(providers) || providers.staleDefaultModel.length > 0
    ? undefined
    : holderOfDefaultModel(providers, config)

/** The account whose model the runtime uses by default. */
function holderOfDefaultModel(providers: Providers, config: OpenClawConfig): ProviderAccount | undefined {
  const [key, ...model] = defaultModelOf(config).split('/')
  return key && model.length > 0 ? holderOf(key, providers) : undefined
}

export function withSetAside(providers: Providers, accountId: string, changes: SetAside): Providers {
  const all = { ...providers.setAsideOf(accountId), ...changes }
  const isEmpty = !all.entry && !all.fallbacks
  return changeProviders(providers, { setAside: { [accountId]: isEmpty ? null : all } })
}

/** The files that couldn't be written. */
export interface Unwritten {
  /** The agents' credentials, by agent. */
  profiles: string[]
  /** The agents' `models.json`, by agent. */
  models: string[]
  /** `openclaw.json`. */
  config: boolean
}

/** What the files still lack under these runtime keys. */
export function afterWriting(providers: Providers, keys: string[], unwritten: Unwritten): Providers {
  let next = providers
  for (const key of keys) {
    const state = providers.runtimeKeys[key]
    if (!state) continue
    const holder = holderOf(key, providers)
    // A locked key is missing where an agent's models hold it, and in MiniMax's entry, which tells it from a sign-in.
    const isLocked = holder !== undefined && providers.isLocked(holder.id)
    const lacksEntry = unwritten.config || (isLocked && isMinimax(holder))
    const left: KeyState = {
      ...state,
      staleAgents: state.staleAgents.filter(id => unwritten.profiles.includes(id)),
      staleModels: isLocked ? state.staleModels : unwritten.models,
      entry: lacksEntry ? state.entry : 'written',
    }
    next = changeProviders(next, { runtimeKeys: { [key]: holder || isStale(left) ? left : null } })
    if (holder && state.entry === 'former' && !unwritten.config) {
      next = withSetAside(next, holder.id, { entry: undefined })
    }
  }
  return next
}

/** The default model in `openclaw.json` is the default account's now. */
export function afterWritingDefaultModel(providers: Providers): Providers {
  const account = providers.staleDefaultModel.includes('fallbacks') && defaultOf(providers)
  const next = account ? withSetAside(providers, account.id, { fallbacks: undefined }) : providers
  return changeProviders(next, { staleDefaultModel: [] })
}

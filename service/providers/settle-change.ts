import { isDeepStrictEqual } from 'node:util'
import type { ProviderAccount } from '#contract/providers'
import { findObject } from '../core/json-object'
import {
  accountsAt,
  defaultOf,
  findAccount,
  holderOf,
  isStale,
  isUsable,
  lacksEntry,
  mayBeMixedUp,
  newDefaultOf,
  newestSecretOf,
  nothingWritten,
  savedLast,
  withSetAside,
} from './key-holders'
import { defaultModelOf, isGone, readableConfig, type RuntimeFiles } from './openclaw-providers'
import {
  chosenFallbacksOf,
  defaultFallbacksOf,
  filledEntryOf,
  ownEntryOf,
  revisedFallbacks,
} from './provider-entries'
import {
  changeProviders,
  ENTRY_STATES,
  type EntryState,
  type KeyState,
  type Providers,
} from './provider-store'
import { getProviderModelRef, modelIdOf, namesOf, runtimeKeyOf } from './runtime-provider'

/**
 * Decides what an edit of the accounts means for the runtime's files: who holds each runtime key now, what the files
 * lack of it, and what has to be set aside for an account that gives way. `isSaved` tells that the user has just created
 * or changed the account, `hasCredential` that a key or sign-in came along. Raises when something that somebody has
 * written into `openclaw.json` would be lost.
 */
export function settleChange(
  former: Providers,
  edited: Providers,
  files: RuntimeFiles,
  { accountId, isSaved, hasCredential }: { accountId: string; isSaved: boolean; hasCredential: boolean },
): Providers {
  const replaced = isSaved ? replaceForgottenDefault(former, edited, files, accountId) : undefined
  const savedId = hasCredential ? accountId : undefined
  let next = reviseSetAside(former, replaced ?? settleDefaultModel(former, edited, files), savedId)
  for (const key of new Set([...former.accounts, ...next.accounts].map(runtimeKeyOf))) {
    const holder = holderOf(key, former)
    const isVacant = holder && isForgotten(holder, former, files)
    next = settleKey(key, former, next, files, isVacant ? accountId : savedId)
  }
  return next
}

/** The runtime's files have had the account but no longer know it. */
const isForgotten = (account: ProviderAccount, former: Providers, files: RuntimeFiles) =>
  !isStale(former.runtimeKeys[runtimeKeyOf(account)]) && isGone(account, files, former)

/**
 * A default account that the runtime's files no longer know gives way to the account whose model they name, else to the
 * saved one.
 */
function replaceForgottenDefault(
  former: Providers,
  edited: Providers,
  files: RuntimeFiles,
  savedId: string,
): Providers | undefined {
  const present = defaultOf(edited)
  if (files.config instanceof Error || (present && !isForgotten(present, former, files))) return undefined
  const vacant = changeProviders(edited, { defaultAccountId: null })
  const successor = newDefaultOf(vacant, files.config)
  if (successor) return changeProviders(vacant, { defaultAccountId: successor.id })
  if (!present) return undefined
  return changeProviders(vacant, {
    defaultAccountId: savedId,
    staleDefaultModel: ['primary', 'fallbacks'],
  })
}

/** What an edit of the accounts means for the default model. */
export function settleDefaultModel(former: Providers, edited: Providers, files: RuntimeFiles): Providers {
  const before = defaultOf(former)
  const after = defaultOf(edited)
  const isDeleted = before && !findAccount(edited, before.id)
  if (!after) {
    if (!isDeleted) return edited
    // The default model goes with its account, unless somebody has chosen another provider's.
    const isOwn = modelIdOf(runtimeKeyOf(before), defaultModelOf(readableConfig(files))) !== undefined
    return changeProviders(edited, { staleDefaultModel: isOwn ? ['primary', 'fallbacks'] : [] })
  }
  if (before?.id === after.id) {
    const stale = new Set(edited.staleDefaultModel)
    if (getProviderModelRef(before) !== getProviderModelRef(after)) stale.add('primary')
    const fallbacks = chosenFallbacksOf(before, former)
    const areStale = edited.staleDefaultModel.some(part => part !== 'primary')
    if (!areStale && !isDeepStrictEqual(fallbacks, chosenFallbacksOf(after, edited)))
      stale.add(fallbacks ?? [])
    return changeProviders(edited, { staleDefaultModel: [...stale] })
  }
  const hasFallbacks = before ?? chosenFallbacksOf(after, edited) ?? edited.setAsideOf(after.id).fallbacks
  // Only an earlier version's copy of an account has a successor. What somebody has added to its fallbacks by hand stays.
  const fallbacks = isDeleted ? (chosenFallbacksOf(before, former) ?? []) : 'fallbacks'
  const next = changeProviders(edited, {
    staleDefaultModel: hasFallbacks ? ['primary', fallbacks] : ['primary'],
  })
  // Fallbacks that haven't been written yet are set aside already, or can be made again.
  if (!before || isDeleted || former.staleDefaultModel.includes('fallbacks')) return next
  const found = defaultFallbacksOf(before, readableConfig(files), former)
  const isOurs = isDeepStrictEqual(found, chosenFallbacksOf(before, former) ?? [])
  return withSetAside(next, before.id, { fallbacks: isOurs ? undefined : found })
}

/**
 * What is set aside for an account follows the changes that its user makes meanwhile. `savedId` names an account whose
 * key or sign-in has just been saved.
 */
function reviseSetAside(former: Providers, edited: Providers, savedId: string | undefined): Providers {
  let next = edited
  for (const account of edited.accounts) {
    const before = findAccount(former, account.id)
    if (!before) continue
    const isAtSameKey = runtimeKeyOf(before) === runtimeKeyOf(account)
    const hasCredential = account.id === savedId || hasNewSecret(account.id, former, edited)
    const lacking = isAtSameKey ? lackingAfter(before, account, former, edited, hasCredential) : 'former'
    const formerFallbacks = chosenFallbacksOf(before, former)
    const presentFallbacks = chosenFallbacksOf(account, edited)
    if (lacking === 'written' && isDeepStrictEqual(formerFallbacks, presentFallbacks)) continue
    const { entry, fallbacks } = next.setAsideOf(account.id)
    if (!entry && !fallbacks) continue
    next = withSetAside(next, account.id, {
      entry: entry && lacking !== 'former' ? filledEntryOf(entry, account, edited, lacking) : undefined,
      fallbacks: fallbacks && revisedFallbacks(fallbacks, formerFallbacks, presentFallbacks),
    })
  }
  return next
}

/** What the entry of an account lacks after an edit. `before` is undefined while another account's entry stands there. */
function lackingAfter(
  before: ProviderAccount | undefined,
  after: ProviderAccount,
  former: Providers,
  edited: Providers,
  hasCredential: boolean,
): EntryState {
  const formerEntry = before && ownEntryOf(before, former)
  const ownEntry = ownEntryOf(after, edited)
  // The runtime knows the provider of an account without an address by itself; a former address would be in the way.
  if (formerEntry && !ownEntry) return 'former'
  const isNew = (name: string) => !isDeepStrictEqual(formerEntry?.[name], ownEntry?.[name])
  // A saved key has been checked at the account's address, so the two are written together.
  if (hasCredential || ['baseUrl', 'api', 'apiKey', 'authHeader'].some(isNew)) return 'changed'
  if (isNew('headers')) return 'headers'
  return isNew('models') ? 'models' : 'written'
}

const hasNewSecret = (accountId: string, former: Providers, edited: Providers) =>
  !isDeepStrictEqual(former.secretOf(accountId), edited.secretOf(accountId))

/**
 * `claimantId` names an account whose credentials every agent gets: the user has just saved them, even if they are the
 * stored ones, or it takes the runtime key of an account that the runtime's files no longer know.
 */
function settleKey(
  key: string,
  former: Providers,
  edited: Providers,
  files: RuntimeFiles,
  claimantId: string | undefined,
): Providers {
  const { agentIds } = files
  const before = holderOf(key, former)
  const after = nextHolderOf(key, before, former, edited, claimantId)
  if (!after) {
    if (!before) return edited
    // What stands under the provider's other names goes too, or the deleted account would be found again.
    const emptied = namesOf(before).filter(name => accountsAt(name, edited).length === 0)
    const state = nothingWritten(before, files)
    return changeProviders(edited, { runtimeKeys: Object.fromEntries(emptied.map(name => [name, state])) })
  }

  const known = former.runtimeKeys[key]
  const isSame = before?.id === after.id
  const isReplaced = !isSame && (before !== undefined || isStale(known))
  const hasCredential = after.id === claimantId || hasNewSecret(after.id, former, edited)
  const lacking = isReplaced
    ? 'former'
    : lackingAfter(isSame ? before : undefined, after, former, edited, hasCredential)
  const hasNewAddress = lacking === 'former' || lacking === 'changed'
  // The default model is of no use without its provider's entry, which may have got lost. The agents still have theirs.
  const isNewDefault = after.isDefault && after.id !== former.defaultAccountId
  const lost = isNewDefault && lacksEntry(after, files, edited) ? 'changed' : undefined
  const state: KeyState = {
    holder: after.id,
    staleAgents: isReplaced || hasCredential ? agentIds : (known?.staleAgents ?? []),
    staleModels: hasNewAddress ? agentIds : (known?.staleModels ?? []),
    entry: ENTRY_STATES.findLast(one => [known?.entry, lacking, lost].includes(one)) ?? lacking,
  }
  // Nothing is noted before it is known whose things an earlier version has left there.
  if (mayBeMixedUp(key, former) && !isStale(state)) return edited
  const next = changeProviders(edited, { runtimeKeys: { [key]: state } })
  const givesWay = !isSame && accountsAt(key, edited).some(({ id }) => id === before?.id)
  return before && givesWay ? setAsideHolder(before, former, next, files) : next
}

/**
 * The default account always holds its runtime key. Otherwise the holder stays until it is deleted or loses its key, or
 * another account signs in or gets a new key.
 */
function nextHolderOf(
  key: string,
  before: ProviderAccount | undefined,
  former: Providers,
  edited: Providers,
  claimantId: string | undefined,
): ProviderAccount | undefined {
  const sharing = accountsAt(key, edited)
  const stays = sharing.find(({ id }) => id === before?.id)
  const mayStay = stays && (isUsable(stays, edited) || !sharing.some(other => isUsable(other, edited)))
  return (
    sharing.find(({ isDefault }) => isDefault) ??
    sharing.find(
      ({ id }) => id === claimantId || (edited.secretOf(id) && hasNewSecret(id, former, edited)),
    ) ??
    (mayStay ? stays : savedLast(sharing, edited))
  )
}

/** Keeps what the runtime's files hold of an account that gives way to another one. */
function setAsideHolder(
  holder: ProviderAccount,
  former: Providers,
  edited: Providers,
  files: RuntimeFiles,
): Providers {
  const key = runtimeKeyOf(holder)
  const state = former.runtimeKeys[key]?.entry
  const newest = newestSecretOf(holder, former, files)
  // Tokens that couldn't be stored until now have to be, or they are lost.
  const isStored = isDeepStrictEqual(newest, former.secretOf(holder.id))
  const next = newest && !isStored ? changeProviders(edited, { secrets: { [holder.id]: newest } }) : edited
  // The file still has an earlier holder's entry, which is set aside already.
  if (state === 'former') return next
  const found = findObject(readableConfig(files), 'models', 'providers', key)
  const isBehind = found && state && state !== 'written'
  const entry = isBehind ? filledEntryOf(found, holder, former, state) : found
  const isOurs = isDeepStrictEqual(entry, ownEntryOf(holder, former))
  return withSetAside(next, holder.id, { entry: isOurs ? undefined : entry })
}

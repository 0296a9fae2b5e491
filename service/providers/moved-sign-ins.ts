import type { ProviderAccount } from '#contract/providers'
import { findObject, ownValue } from '../core/json-object'
import { changeModelReferences } from '../runtime-files/agents'
import type { OpenClawConfig } from '../runtime-files/openclaw-config'
import { profileIdOf } from './auth-profiles'
import { withFound } from './found-accounts'
import { findAccount, holderOf, newestSecretOf } from './key-holders'
import type { RuntimeFiles } from './openclaw-providers'
import { getSignedInProvider } from './provider-catalogue'
import { accountsToImport } from './provider-listing'
import { changeProviders, type Providers } from './provider-store'
import { browserSignInOf, modelIdOf } from './runtime-provider'
import { settleChange } from './settle-change'
import { SIGNED_IN_PROVIDERS } from './signed-in-providers'

/**
 * Another version of the runtime may know the provider of a browser's sign-in by another name, and give it other models.
 * The account then follows, with its newest tokens, as if its user had changed it.
 */
export function settleMovedSignIns(providers: Providers, files: RuntimeFiles): Providers {
  let next = providers
  for (const { id } of providers.accounts) {
    const account = findAccount(next, id)
    const signIn = account && browserSignInOf(account)
    // Its tokens stay where they are until they can be stored.
    if (!signIn || next.isLocked(id)) continue
    const formerKey = ownValue(SIGNED_IN_PROVIDERS, account.vendorId)?.key ?? signIn.key
    const isThere = [...files.profiles.values()].some(profiles =>
      findObject(profiles, profileIdOf(formerKey)),
    )
    const isMoved = formerKey !== signIn.key && isThere
    const name = account.model?.split('/').at(-1) ?? ''
    const successor = ownValue(signIn.successors, name)
    if (!isMoved && !successor) continue

    const former = isMoved ? atFormerKey(account, formerKey, next, files) : next
    const moved = { ...account, model: successor ?? (name || undefined) }
    const edited = changeProviders(former, { accounts: { [id]: moved } })
    const hasCredential = isMoved && holderOf(signIn.key, edited)?.id === id
    next = settleChange(former, edited, files, { accountId: id, isSaved: false, hasCredential })
  }
  return next
}

/** Follows in the models that `openclaw.json` gives to agents. The runtime finds none by its provider's former name. */
export const renameMovedModels = (config: OpenClawConfig): void =>
  changeModelReferences(config, presentReferenceOf)

function presentReferenceOf(reference: string): string {
  for (const [type, { key }] of Object.entries(SIGNED_IN_PROVIDERS)) {
    const name = modelIdOf(key, reference)
    const signIn = getSignedInProvider(type)
    if (name && signIn && signIn.key !== key)
      return `${signIn.key}/${ownValue(signIn.successors, name) ?? name}`
  }
  return reference
}

/** The account where it was. Whatever somebody has written where it goes now gets an account of its own. */
function atFormerKey(
  account: ProviderAccount,
  runtimeKey: string,
  providers: Providers,
  files: RuntimeFiles,
): Providers {
  const { id, metadata } = account
  const newest = newestSecretOf(account, providers, files, runtimeKey)
  const former = changeProviders(providers, {
    accounts: { [id]: { ...account, metadata: { ...metadata, runtimeKey } } },
    ...(newest && { secrets: { [id]: newest } }),
  })
  return accountsToImport(files, former, former.accounts, account).reduce(withFound, former)
}

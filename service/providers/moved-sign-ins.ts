import { findObject, ownValue } from '../core/json-object'
import { profileIdOf } from './auth-profiles'
import { findAccount, holderOf, newestSecretOf, nothingWritten } from './key-holders'
import type { RuntimeFiles } from './openclaw-providers'
import { changeProviders, type Providers } from './provider-store'
import { browserSignInOf } from './runtime-provider'
import { settleChange } from './settle-change'
import { SIGNED_IN_PROVIDERS } from './signed-in-providers'

/**
 * Another version of the runtime may know the provider of a browser's sign-in by another name, and give it other models.
 * The account then follows, with its newest tokens, as if it had just been made.
 */
export function settleMovedSignIns(providers: Providers, files: RuntimeFiles): Providers {
  let next = providers
  for (const { id } of providers.accounts) {
    const account = findAccount(next, id)
    const signIn = account && browserSignInOf(account)
    if (!signIn) continue
    const formerKey = ownValue(SIGNED_IN_PROVIDERS, account.vendorId)?.key ?? signIn.key
    const isThere = [...files.profiles.values()].some(profiles =>
      findObject(profiles, profileIdOf(formerKey)),
    )
    const isMoved = formerKey !== signIn.key && isThere
    const name = account.model?.split('/').at(-1) ?? ''
    const successor = ownValue(signIn.successors, name)
    if (!isMoved && !successor) continue

    const newest = newestSecretOf(account, next, files, isMoved ? formerKey : signIn.key)
    const edited = changeProviders(next, {
      accounts: { [id]: { ...account, model: successor ?? (name || undefined) } },
      ...(newest && { secrets: { [id]: newest } }),
      ...(isMoved && { runtimeKeys: { [formerKey]: nothingWritten(account, files) } }),
    })
    const former = isMoved ? changeProviders(next, { accounts: { [id]: null } }) : next
    const hasCredential = isMoved && holderOf(signIn.key, edited)?.id === id
    next = settleChange(former, edited, files, { accountId: id, isSaved: false, hasCredential })
  }
  return next
}

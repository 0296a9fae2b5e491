import type { ProviderAccount } from '#contract/providers'
import type { proxyAwareFetch } from '../core/proxy-aware-fetch'
import type { OAuthSecret } from '../providers/provider-secret'

/** A provider's way to let its users sign in, and what becomes of their account. */
export interface SignIn {
  /** The account's name when the user gives none. */
  label: string
  /** Raises an error whose message is for the user. */
  signIn: (context: SignInContext) => Promise<SignedIn>
  /** The account's fields that the sign-in sets. `existing` is an account that signs in again. */
  fieldsOf: (signedIn: SignedIn, existing: ProviderAccount | undefined) => Partial<ProviderAccount>
  /** Where there is no default account, this one becomes it, also when nobody waits for the sign-in any longer. */
  canBecomeDefault?: true
}

export interface SignedIn {
  tokens: OAuthSecret
  /** The address at which the provider serves this user's models, if it isn't the usual one. */
  baseUrl?: string
}

export interface SignInContext {
  /** Aborts as soon as nobody wants the sign-in any more. */
  signal: AbortSignal
  fetch: typeof proxyAwareFetch
  /** The part of the world whose servers are asked: "global" or "cn". */
  region: string
  /** Writes into the log, where addresses, codes and tokens don't belong. */
  log: (message: string) => void
  /** Opens a page in the user's browser. */
  openUrl: (address: string) => Promise<void>
  /** Shows the code that the user confirms on the provider's page. */
  showCode: (code: { verificationUri: string; userCode: string }) => void
  /** Asks the user to paste the code or the address that the provider's page led to. The signal ends the question. */
  askForCode: (
    question: { authorizationUrl: string; message: string },
    signal: AbortSignal,
  ) => Promise<string>
}

import type { ProviderAccount } from '#contract/providers'
import type { proxyAwareFetch } from '../core/proxy-aware-fetch'
import type { OAuthSecret } from '../providers/provider-secret'

/** A provider's way to let its users sign in, and what becomes of their account. */
export interface SignIn {
  /** What an account is called that the user doesn't name. */
  label: string
  /** Raises an error whose message is for the user. */
  signIn: (context: SignInContext) => Promise<SignedIn>
  /** The fields that the sign-in sets. `existing` is an account that signs in again. */
  fieldsOf: (signedIn: SignedIn, existing: ProviderAccount | undefined) => Partial<ProviderAccount>
}

export interface SignedIn {
  tokens: OAuthSecret
  /** Where the provider serves this user, if not where it serves everybody. */
  baseUrl?: string
}

export interface SignInContext {
  /** Aborts as soon as nobody wants the sign-in any more. */
  signal: AbortSignal
  fetch: typeof proxyAwareFetch
  /** Of the world: "global" or "cn". */
  region: string
  /** Takes texts without addresses, codes or tokens. */
  log: (message: string) => void
  /** Opens a page in the user's browser. */
  openUrl: (address: string) => Promise<void>
  /** Shows the code that the user confirms on the provider's page. */
  showCode: (code: { verificationUri: string; userCode: string }) => void
  /** Asks for what the user's browser was sent back with. The signal takes the question back. */
  askForCode: (
    question: { authorizationUrl: string; message: string },
    signal: AbortSignal,
  ) => Promise<string>
}

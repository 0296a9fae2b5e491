import { setTimeout as sleep } from 'node:timers/promises'
import { reasonText } from '#contract/reasons'
import { textOf } from '../core/json-object'
import { askProvider, type ProviderAnswer } from './ask-provider'
import type { SignedIn, SignInContext } from './sign-in'

/** A code for the user to confirm on the provider's page. */
interface UserCode {
  userCode: string
  verificationUri: string
  /** How long to wait before the provider is asked again. */
  intervalMs: number
  /** When the code expires, in milliseconds since 1970. */
  expiresAt: number
}

/** How to ask the provider whether the user has confirmed the code. `read` raises when the sign-in has failed. */
interface Question {
  name: string
  url: string
  form: Record<string, string>
  read: (answer: ProviderAnswer) => SignedIn | 'pending' | 'slow down'
}

const DEFAULT_INTERVAL_MS = 2000
const MAX_GROWN_INTERVAL_MS = 10_000
const INTERVAL_GROWTH = 1.5

/** Asks the provider for a code. `what` begins the message of an error; the answer also has to hold the `needed` text. */
export async function requestUserCode(
  url: string,
  what: 'MiniMax OAuth authorization' | 'Qwen device authorization',
  form: Record<string, string>,
  context: SignInContext,
  needed: 'user_code' | 'device_code' = 'user_code',
) {
  const headers = { 'x-request-id': crypto.randomUUID() }
  const answer = await askProvider(url, context, { form, headers })
  if (!answer.ok) throw new Error(reasonText(`${what} failed: {reason}`, { reason: answer.reason }))
  const fields = answer.fields ?? {}
  const userCode = textOf(fields.user_code)
  const verificationUri = textOf(fields.verification_uri_complete) || textOf(fields.verification_uri)
  const isComplete = userCode && textOf(fields[needed]) && /^https?:/i.test(verificationUri)
  if (isComplete) return { fields, userCode, verificationUri }
  throw new Error(
    textOf(fields.error) || `${what} returned an incomplete payload (missing user_code or verification_uri).`,
  )
}

/** Shows the code and asks the provider, again and again, whether the user has confirmed it. */
export async function waitForApproval(
  { userCode, verificationUri, intervalMs, expiresAt }: UserCode,
  { name, url, form, read }: Question,
  context: SignInContext,
): Promise<SignedIn> {
  context.showCode({ verificationUri, userCode })
  // The sign-in goes on without the browser: the user can also open the page from the application.
  context.openUrl(verificationUri).catch(() => context.log('The browser could not be opened'))

  context.log(`Waiting for ${name} OAuth approval…`)
  let interval = intervalMs > 0 ? intervalMs : DEFAULT_INTERVAL_MS
  while (Date.now() < expiresAt) {
    const answer = await askProvider(url, context, { form }).catch(() => undefined)
    // A network that is gone for a moment doesn't end the sign-in.
    const decision = answer ? read(answer) : 'pending'
    if (typeof decision === 'object') return decision
    if (decision === 'slow down') interval = Math.min(interval * INTERVAL_GROWTH, MAX_GROWN_INTERVAL_MS)
    await sleep(interval, undefined, { signal: context.signal })
  }
  throw new Error(reasonText('{provider} OAuth timed out waiting for authorization.', { provider: name }))
}

/** Undefined when a token or its expiry is missing. */
export function readTokens({ fields = {} }: ProviderAnswer, expiresAt: number): SignedIn | undefined {
  const accessToken = textOf(fields.access_token)
  const refreshToken = textOf(fields.refresh_token)
  if (!accessToken || !refreshToken || !(expiresAt > 0)) return undefined
  return {
    tokens: { type: 'oauth', accessToken, refreshToken, expiresAt },
    baseUrl: textOf(fields.resource_url) || undefined,
  }
}

/*
 * Runs the device flow for Qwen with PKCE on top: it fetches a code for the user, then leaves the
 * showing and the repeated asking to `waitForApproval`. What is special to Qwen is the form of the
 * requests and `readDecision`, which turns each answer into tokens, a reason to ask again or an
 * error.
 */
import { QWEN, QWEN_CLIENT_ID } from '#contract/build-settings'
import { reasonText } from '#contract/reasons'
import { textOf } from '../core/json-object'
import type { ProviderAnswer } from './ask-provider'
import { createPkce } from './pkce'
import type { SignedIn, SignInContext } from './sign-in'
import { readTokens, requestUserCode, waitForApproval } from './user-code'

/**
 * QWEN holds several addresses with spaces between them; the first one serves the sign-in.
 */
const OAUTH_URL = `${QWEN.split(' ')[0]}/api/v1/oauth2`

/** Signs in to Qwen by a code that the user confirms on Qwen's page (RFC 8628). */
export async function loginQwenPortalOAuthFallback(context: SignInContext): Promise<SignedIn> {
  const { verifier, challenge } = createPkce()
  const { fields, ...code } = await requestUserCode(
    `${OAUTH_URL}/device/code`,
    'Qwen device authorization',
    {
      client_id: QWEN_CLIENT_ID,
      scope: 'openid profile email model.completion',
      code_challenge: challenge,
      code_challenge_method: 'S256',
    },
    context,
    'device_code',
  )
  // Qwen counts in seconds: an interval of 5 becomes 5000 ms. A missing one becomes NaN, for which
  // `waitForApproval` takes its own default.
  return await waitForApproval(
    {
      ...code,
      intervalMs: Number(fields.interval) * 1000,
      expiresAt: Date.now() + Number(fields.expires_in) * 1000,
    },
    {
      name: 'Qwen',
      url: `${OAUTH_URL}/token`,
      form: {
        grant_type: 'urn:ietf:params:oauth:grant-type:device_code',
        client_id: QWEN_CLIENT_ID,
        device_code: textOf(fields.device_code),
        code_verifier: verifier,
      },
      read: readDecision,
    },
    context,
  )
}

function readDecision(answer: ProviderAnswer): SignedIn | 'pending' | 'slow down' {
  const { ok, reason, fields = {} } = answer
  // These two come as errors although the sign-in is still alive, so they are read before `ok` is
  // looked at.
  if (fields.error === 'authorization_pending') return 'pending'
  if (fields.error === 'slow_down') return 'slow down'
  const lifetimeMs = Number(fields.expires_in) * 1000
  // A lifetime of 0 or NaN counts as incomplete, even if both tokens are there.
  const signedIn = ok && lifetimeMs && readTokens(answer, Date.now() + lifetimeMs)
  if (signedIn) return signedIn
  const words = ok ? 'Qwen OAuth returned incomplete token payload.' : reason
  throw new Error(reasonText('{provider} OAuth failed: {reason}', { provider: 'Qwen', reason: words }))
}

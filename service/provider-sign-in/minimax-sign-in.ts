import { MINIMAX_CLIENT_ID, MINIMAX_CN_URL, MINIMAX_URL } from '#contract/build-settings'
import { reasonText } from '#contract/reasons'
import { findObject, textOf } from '../core/json-object'
import type { ProviderAnswer } from './ask-provider'
import { createPkce, randomText } from './pkce'
import type { SignedIn, SignInContext } from './sign-in'
import { readTokens, requestUserCode, waitForApproval } from './user-code'

/** Signs in to MiniMax by a code that the user confirms on MiniMax's page. */
export async function loginMiniMaxPortalOAuthFallback(context: SignInContext): Promise<SignedIn> {
  const host = context.region === 'cn' ? MINIMAX_CN_URL : MINIMAX_URL
  const { verifier, challenge } = createPkce()
  const state = randomText()
  const { fields, ...code } = await requestUserCode(
    `${host}/oauth/code`,
    'MiniMax OAuth authorization',
    {
      response_type: 'code',
      client_id: MINIMAX_CLIENT_ID,
      scope: 'group_id profile model.completion',
      code_challenge: challenge,
      code_challenge_method: 'S256',
      state,
    },
    context,
  )
  if (fields.state !== state) {
    throw new Error('MiniMax OAuth state mismatch: possible CSRF attack or session corruption.')
  }
  return await waitForApproval(
    { ...code, intervalMs: Number(fields.interval), expiresAt: Number(fields.expired_in) },
    {
      name: 'MiniMax',
      url: `${host}/oauth/token`,
      form: {
        grant_type: 'urn:ietf:params:oauth:grant-type:user_code',
        client_id: MINIMAX_CLIENT_ID,
        user_code: code.userCode,
        code_verifier: verifier,
      },
      read: readDecision,
    },
    context,
  )
}

function readDecision(answer: ProviderAnswer): SignedIn | 'slow down' {
  const { ok, fields } = answer
  const failed = (reason: string) =>
    new Error(reasonText('{provider} OAuth failed: {reason}', { provider: 'MiniMax', reason }))
  if (!ok) throw failed(textOf(findObject(fields, 'base_resp')?.status_msg) || answer.reason)
  if (!fields) throw failed('MiniMax OAuth failed to parse response.')
  if (fields.status === 'error') throw failed('An error occurred. Please try again later')
  // MiniMax wants to be asked less and less often.
  if (fields.status !== 'success') return 'slow down'
  const signedIn = readTokens(answer, Number(fields.expired_in))
  if (!signedIn) throw failed('MiniMax OAuth returned incomplete token payload.')
  return signedIn
}

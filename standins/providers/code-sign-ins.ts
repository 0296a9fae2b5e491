import { randomBytes } from 'node:crypto'
import { Refusal, type Call, type Capability } from './capability'
import {
  challengeOf,
  decisionIn,
  decisionPage,
  htmlPage,
  invalidGrant,
  type PendingSignIn,
} from './sign-in-page'

const LIFETIME_MS = 10 * 60_000

/** A code that people can read out: "KV4D-91AC". */
const newCode = () =>
  randomBytes(4)
    .toString('hex')
    .toUpperCase()
    .replace(/(?=.{4}$)/, '-')

function begin({ state, body, origin }: Call) {
  const userCode = newCode()
  state.signIns.pending.set(userCode, {
    clientId: String(body.client_id),
    challenge: String(body.code_challenge),
  })
  return { user_code: userCode, verification_uri: `${origin}/codes/${userCode}` }
}

/** Gives tokens once the user has approved. Answers only the program that began the sign-in. */
function take({ state: { signIns }, body }: Call, userCode: string) {
  const signIn = signIns.pending.get(userCode)
  if (signIn?.challenge !== challengeOf(body.code_verifier)) throw invalidGrant('The code is unknown')
  if (signIn.decision !== 'approved') return signIn.decision ?? 'pending'
  signIns.pending.delete(userCode)
  return {
    access_token: `access-${randomBytes(12).toString('hex')}`,
    refresh_token: `refresh-${randomBytes(12).toString('hex')}`,
  }
}

function find({ state, path }: Call): PendingSignIn {
  const signIn = state.signIns.pending.get(path.code ?? '')
  if (!signIn) throw new Refusal(404, { error: 'There is no such code' })
  return signIn
}

/** Sign-ins for which the user confirms a code: MiniMax's and Qwen's. */
export const codeSignIns: Capability = {
  routes: {
    'GET /codes/:code'(call) {
      find(call)
      return decisionPage('the provider', `Kelvane shows you this code: <code>${call.path.code}</code>`)
    },
    'POST /codes/:code'(call) {
      find(call).decision = decisionIn(call)
      return htmlPage('Thank you', '<p>You can close this page and return to Kelvane.</p>')
    },
    'POST /minimax/oauth/code': call => ({
      ...begin(call),
      state: call.body.state,
      interval: 200,
      expired_in: Date.now() + LIFETIME_MS,
    }),
    'POST /minimax/oauth/token'(call) {
      const tokens = take(call, String(call.body.user_code))
      if (typeof tokens === 'string') return { status: tokens === 'declined' ? 'error' : 'pending' }
      return { status: 'success', ...tokens, expired_in: Date.now() + 3_600_000 }
    },
    'POST /qwen/api/v1/oauth2/device/code'(call) {
      const code = begin(call)
      return { ...code, device_code: code.user_code, interval: 0.2, expires_in: LIFETIME_MS / 1000 }
    },
    'POST /qwen/api/v1/oauth2/token'(call) {
      const tokens = take(call, String(call.body.device_code))
      if (tokens === 'pending') throw new Refusal(400, { error: 'authorization_pending' })
      if (tokens === 'declined') throw new Refusal(400, { error: 'access_denied' })
      return { ...tokens, expires_in: 3600 }
    },
  },
}

import { randomBytes } from 'node:crypto'
import { Answer, Refusal, type Call, type Capability } from './capability'
import { OPENAI_CLIENT_ID } from './client-id'
import { challengeOf, decisionIn, decisionPage, invalidGrant } from './sign-in-page'

/** The id and the secret in the package of Google's command-line tool, from which the application takes them. */
const GOOGLE_CLIENT = {
  id: '310555019-kelvanetrial.apps.googleusercontent.com',
  secret: 'GOCSPX-kelvane-trial',
}
const OPENAI_CLAIM = 'https://api.openai.com/auth'

const GOOGLE_PROJECT = 'kelvane-trial-42'

/** Shows a page that asks the user. The answer is posted to the page's own address. */
const ask = (provider: string, clientId: string) => (call: Call) => {
  if (call.query.get('client_id') !== clientId) throw new Refusal(400, { error: 'invalid_client' })
  return decisionPage(provider, 'Kelvane wants to use your account.')
}

/** Sends the browser back with a code, or with the refusal. */
function sendBack(call: Call): Answer {
  const { query, state } = call
  const target = new URL(query.get('redirect_uri') ?? '')
  target.searchParams.set('state', query.get('state') ?? '')
  if (decisionIn(call) === 'approved') {
    const code = randomBytes(24).toString('base64url')
    state.signIns.pending.set(code, {
      clientId: query.get('client_id') ?? '',
      challenge: query.get('code_challenge') ?? '',
      redirectUri: query.get('redirect_uri') ?? '',
    })
    target.searchParams.set('code', code)
  } else {
    target.searchParams.set('error', 'access_denied')
  }
  return new Answer(303, { Location: target.href })
}

/** Gives tokens for a code: once, and only to the program that began the sign-in. */
function exchange({ state: { signIns }, body }: Call, accessToken: string) {
  const code = String(body.code)
  const signIn = signIns.pending.get(code)
  signIns.pending.delete(code)
  if (!signIn || signIn.clientId !== body.client_id || signIn.redirectUri !== body.redirect_uri) {
    throw invalidGrant('The code is unknown, used or for somebody else')
  }
  if (challengeOf(body.code_verifier) !== signIn.challenge) throw invalidGrant('The verifier is wrong')
  signIns.tokens.add(accessToken)
  const refreshToken = `refresh-${randomBytes(12).toString('hex')}`
  return { access_token: accessToken, refresh_token: refreshToken, expires_in: 3600, token_type: 'Bearer' }
}

/** An access token that holds the account's id, as OpenAI's do. */
function openAiToken(): string {
  const part = (value: object) => Buffer.from(JSON.stringify(value)).toString('base64url')
  const claims = {
    [OPENAI_CLAIM]: { chatgpt_account_id: 'account-mira' },
    jti: randomBytes(8).toString('hex'),
  }
  return [part({ alg: 'none' }), part(claims), part({ unsigned: true })].join('.')
}

function requireGoogleToken({ state, headers }: Call): void {
  if (state.signIns.tokens.has(headers.authorization?.replace('Bearer ', '') ?? '')) return
  throw new Refusal(401, { error: { code: 401, status: 'UNAUTHENTICATED' } })
}

/** Sign-ins that end in the user's own browser, on a page of the application. */
export const browserSignIns: Capability = {
  routes: {
    'GET /openai/oauth/authorize': ask('OpenAI', OPENAI_CLIENT_ID),
    'POST /openai/oauth/authorize': sendBack,
    'POST /openai/oauth/token': call => exchange(call, openAiToken()),
    'GET /google/o/oauth2/v2/auth': ask('Google', GOOGLE_CLIENT.id),
    'POST /google/o/oauth2/v2/auth': sendBack,
    'POST /google/token'(call) {
      if (call.body.client_secret !== GOOGLE_CLIENT.secret)
        throw new Refusal(401, { error: 'invalid_client' })
      return exchange(call, `google-${randomBytes(12).toString('hex')}`)
    },
    'GET /google/oauth2/v1/userinfo'(call) {
      requireGoogleToken(call)
      return { id: '7', email: 'mira@kelvane.test' }
    },
    // The user has no project yet and gets one in the background.
    'POST /google/v1internal:loadCodeAssist'(call) {
      requireGoogleToken(call)
      return { allowedTiers: [{ id: 'free-tier', isDefault: true }, { id: 'standard-tier' }] }
    },
    'POST /google/v1internal:onboardUser'(call) {
      requireGoogleToken(call)
      return { name: 'operations/onboarding', done: false }
    },
    'GET /google/v1internal/operations/onboarding'(call) {
      requireGoogleToken(call)
      return { done: true, response: { cloudaicompanionProject: { id: GOOGLE_PROJECT } } }
    },
  },
}

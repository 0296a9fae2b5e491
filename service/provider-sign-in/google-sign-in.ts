import { GOOGLE_SIGN_IN } from '#contract/build-settings'
import { reasonText } from '#contract/reasons'
import { textOf } from '../core/json-object'
import type { OAuthSecret } from '../providers/provider-secret'
import { askProvider } from './ask-provider'
import { openCallbackServer, type CallbackReply } from './callback-server'
import { ensureOAuthClientConfig, type GeminiOAuthClientConfig } from './google-client'
import { discoverProject } from './google-project'
import { createPkce, randomText } from './pkce'
import type { SignedIn, SignInContext } from './sign-in'

const [ACCOUNTS_URL, TOKENS_URL, APIS_URL] = GOOGLE_SIGN_IN.split(' ')
const REDIRECT_URI = 'http://127.0.0.1:8085/oauth2callback'
const SCOPES = ['cloud-platform', 'userinfo.email', 'userinfo.profile'].map(
  name => `${APIS_URL}/auth/${name}`,
)

const CALLBACK_PATIENCE_MS = 5 * 60_000
/** Tokens are stored as expiring this much earlier, so that the runtime renews them in time. */
const EXPIRY_MARGIN_MS = 5 * 60_000

const TIMED_OUT = reasonText(
  'OAuth login timed out. The browser did not redirect back. Check if localhost:8085 is blocked.',
)

const page = (title: string, text: string) =>
  `<!doctype html><html><head><meta charset="utf-8"></head><body><h2>${title}</h2><p>${text}</p></body></html>`
const SUCCESS_PAGE = page('Gemini CLI OAuth complete', 'You can close this window and return to Kelvane.')
const EXPIRED_PAGE = page(
  'Session expired',
  'This authorization link is from a previous attempt. Please go back to Kelvane and try again.',
)

/** Signs in to Google through the browser, as Google's command-line tool does, and finds the user's project. */
export async function loginGeminiCliOAuth(
  context: SignInContext,
  { redirectUri = REDIRECT_URI, patienceMs = CALLBACK_PATIENCE_MS } = {},
): Promise<SignedIn> {
  context.log('Preparing Google OAuth...')
  const client = await ensureOAuthClientConfig(context)
  const { verifier, challenge } = createPkce()
  const state = randomText()
  const replyTo = (query: URLSearchParams) => replyToCallback(query, state)
  const server = await openCallbackServer(redirectUri, replyTo, context.signal).catch((cause: unknown) => {
    context.signal.throwIfAborted()
    const { port } = new URL(redirectUri)
    const advice = `Close the other application using port ${port} and try again.`
    throw new Error(reasonText('Port {port} is in use by another process. {advice}', { port, advice }), {
      cause,
    })
  })
  const query = new URLSearchParams({
    client_id: client.clientId,
    response_type: 'code',
    redirect_uri: redirectUri,
    scope: SCOPES.join(' '),
    code_challenge: challenge,
    code_challenge_method: 'S256',
    state,
    access_type: 'offline',
    prompt: 'consent',
  })
  let code: string | undefined
  try {
    context.log('Complete sign-in in browser...')
    await context.openUrl(`${ACCOUNTS_URL}/o/oauth2/v2/auth?${query.toString()}`)
    context.log(`Waiting for OAuth callback on ${redirectUri}...`)
    code = await server.codeWithin(patienceMs)
  } finally {
    server.close()
  }
  if (!code) throw new Error(TIMED_OUT)
  context.log('Exchanging authorization code for tokens...')
  return { tokens: await exchangeCodeForTokens(code, verifier, redirectUri, client, context) }
}

/** Only a request with the expected state counts: others come from any web page, or from an earlier sign-in's. */
function replyToCallback(query: URLSearchParams, expected: string): CallbackReply {
  const state = query.get('state')?.trim()
  if (!state) return { status: 400, body: 'Missing code or state' }
  if (state !== expected) return { status: 200, body: EXPIRED_PAGE }
  const refusal = query.get('error')
  if (refusal) {
    return {
      status: 400,
      body: `Authentication failed: ${refusal}`,
      error: reasonText('OAuth error: {reason}', { reason: refusal }),
    }
  }
  const code = query.get('code')?.trim()
  if (code) return { status: 200, body: SUCCESS_PAGE, code }
  return { status: 400, body: 'Missing code or state', error: 'Missing OAuth code or state' }
}

async function exchangeCodeForTokens(
  code: string,
  verifier: string,
  redirectUri: string,
  { clientId, clientSecret }: GeminiOAuthClientConfig,
  context: SignInContext,
): Promise<OAuthSecret> {
  const form = {
    client_id: clientId,
    code,
    grant_type: 'authorization_code',
    redirect_uri: redirectUri,
    code_verifier: verifier,
    ...(clientSecret && { client_secret: clientSecret }),
  }
  const answer = await askProvider(`${TOKENS_URL}/token`, context, { form })
  if (!answer.ok) throw new Error(reasonText('Token exchange failed: {reason}', { reason: answer.reason }))
  const { access_token, refresh_token, expires_in } = answer.fields ?? {}
  const [accessToken, refreshToken] = [textOf(access_token), textOf(refresh_token)]
  if (!accessToken || !refreshToken) throw new Error('No refresh token received. Please try again.')

  const email = await getUserEmail(accessToken, context)
  const subject = await discoverProject(accessToken, context)
  const expiresAt = Date.now() + (Number(expires_in) || 0) * 1000 - EXPIRY_MARGIN_MS
  return { type: 'oauth', accessToken, refreshToken, expiresAt, email, subject }
}

/** The address only shows the user whose account it is, so a failure doesn't matter. */
async function getUserEmail(accessToken: string, context: SignInContext): Promise<string | undefined> {
  const headers = { Authorization: `Bearer ${accessToken}` }
  const answer = await askProvider(`${APIS_URL}/oauth2/v1/userinfo?alt=json`, context, { headers }).catch(
    () => undefined,
  )
  return textOf(answer?.fields?.email) || undefined
}

/*
 * Obtains OpenAI tokens with the authorization code flow and PKCE. The sign-in listens on a local
 * address, sends the browser to OpenAI with a challenge and a random state, and takes the code
 * from the callback or, once that has kept it waiting, from the user's paste as well. The verifier
 * stays in memory until the code is exchanged, and the account id is then read out of the access
 * token. The state ties an answer to this attempt, so the same value goes into the address, the
 * callback's check and the check of pasted text.
 */
import { OPENAI_CLAIM, OPENAI_CLIENT_ID, OPENAI_SIGN_IN_URL } from '#contract/build-settings'
import { reasonText } from '#contract/reasons'
import { findObject, parseJsonObject, textOf } from '../core/json-object'
import { startPatience } from '../core/patience'
import type { OAuthSecret } from '../providers/provider-secret'
import { askProvider } from './ask-provider'
import { openCallbackServer, type CallbackReply, type CallbackServer } from './callback-server'
import { createPkce, randomText } from './pkce'
import type { SignedIn, SignInContext } from './sign-in'

/**
 * PORT_IN_USE names the same port in its text, so the two change together.
 */
const REDIRECT_URI = 'http://localhost:1455/auth/callback'
const CALLBACK_PATIENCE_MS = 60_000
/** Afterwards the sign-in has been abandoned, and its port is wanted by other programs. */
const PASTE_PATIENCE_MS = 5 * 60_000

const NO_CLIENT_ID = "This version of Kelvane can't sign in at OpenAI. Please add an API key instead."
const PORT_IN_USE =
  'OpenAI OAuth callback port 1455 is in use. Complete sign-in, then paste the final callback URL or code.'
const TIMED_OUT = 'OpenAI OAuth callback timed out. Paste the final callback URL or code to continue.'

const SUCCESS_PAGE = `<!doctype html>
<html lang="en">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>Authentication successful</title>
</head>
<body><p>Authentication successful. Return to Kelvane to continue.</p></body>
</html>`

/** Signs in to OpenAI through the browser. If the browser can't come back, the user pastes the code. */
export async function loginOpenAICodexOAuth(
  context: SignInContext,
  { redirectUri = REDIRECT_URI, patienceMs = CALLBACK_PATIENCE_MS, pastePatienceMs = PASTE_PATIENCE_MS } = {},
): Promise<SignedIn> {
  if (!OPENAI_CLIENT_ID) throw new Error(NO_CLIENT_ID)
  const { verifier, challenge } = createPkce()
  const state = randomText()
  const query = new URLSearchParams({
    response_type: 'code',
    client_id: OPENAI_CLIENT_ID,
    redirect_uri: redirectUri,
    scope: 'openid profile email offline_access',
    code_challenge: challenge,
    code_challenge_method: 'S256',
    state,
    id_token_add_organizations: 'true',
    codex_cli_simplified_flow: 'true',
    originator: 'codex_cli_rs',
  })
  const authorizationUrl = `${OPENAI_SIGN_IN_URL}/oauth/authorize?${query.toString()}`

  const replyTo = (answer: URLSearchParams) => replyToCallback(answer, state)
  // Listening starts before the page opens, or a quick redirect would find nobody. If the port
  // can't be had, `server` is undefined and the sign-in goes on with pasting alone.
  const server = await openCallbackServer(redirectUri, replyTo, context.signal).catch(() => undefined)
  try {
    context.log('Opening OpenAI sign-in page…')
    await context.openUrl(authorizationUrl)
    context.log(
      server
        ? 'Waiting for OpenAI OAuth callback…'
        : 'Callback port unavailable, waiting for manual authorization code…',
    )
    // `codeWithin` gives undefined when its time is up, and a missing server gives undefined at
    // once; both lead to the question. With the defaults the callback has 60 seconds to itself,
    // and then 5 more minutes in which it and the paste both count.
    const code =
      (await server?.codeWithin(patienceMs)) ??
      (await codeFromAnywhere(server, authorizationUrl, state, pastePatienceMs, context))
    return { tokens: await exchangeAuthorizationCode(code, verifier, redirectUri, context) }
  } finally {
    // Runs after success, refusal and abort alike; otherwise the fixed port would stay taken for
    // the next sign-in.
    server?.close()
  }
}

/** A request with another state is refused but doesn't end the sign-in: an earlier one's page may still be open. */
function replyToCallback(query: URLSearchParams, state: string): CallbackReply {
  if (query.get('state') !== state) return { status: 400, body: 'State mismatch' }
  const code = query.get('code')
  if (code) return { status: 200, body: SUCCESS_PAGE, code }
  // A refusal with the right state, such as error=access_denied, goes into the reply's `error` and
  // ends the sign-in. Without a refusal the spread adds nothing.
  const refusal = query.get('error')
  return {
    status: 400,
    body: 'Missing authorization code',
    ...(refusal && { error: reasonText('OAuth error: {reason}', { reason: refusal }) }),
  }
}

/** Waits for the code from the browser and asks the user for it; the first one counts, until the patience ends. */
async function codeFromAnywhere(
  server: CallbackServer | undefined,
  authorizationUrl: string,
  state: string,
  patienceMs: number,
  { askForCode, signal }: SignInContext,
): Promise<string> {
  const answered = new AbortController()
  const patience = startPatience(patienceMs, reasonText('OAuth login timed out.'))
  // The question ends when the caller aborts, when either side has answered or when the patience
  // is over, whichever comes first.
  const over = AbortSignal.any([signal, answered.signal, patience.signal])
  const question = { authorizationUrl, message: server ? TIMED_OUT : PORT_IN_USE }
  const pasted = askForCode(question, over).then(text => {
    const { code, state: pastedState } = parseAuthorizationInput(text)
    // A bare code has no state to compare, so the check applies when one was pasted along. An
    // error here ends the whole sign-in, because the race below takes the first promise that
    // settles, even a failed one.
    if (pastedState && pastedState !== state) throw new Error('OpenAI OAuth state mismatch')
    if (!code) throw new Error('Missing OpenAI authorization code')
    return code
  })
  try {
    return await Promise.race(server ? [server.code, pasted] : [pasted])
  } finally {
    patience.end()
    // Closes the question when the callback has won. If the paste then rejects, the race has
    // already handled it.
    answered.abort()
  }
}

/** People paste the whole address, its query, or the code with or without the state behind it. */
export function parseAuthorizationInput(input: string): { code?: string; state?: string } {
  const text = input.trim()
  const fieldsOf = (query: URLSearchParams) => ({
    code: query.get('code') ?? undefined,
    state: query.get('state') ?? undefined,
  })
  // Whole addresses go first, because they may hold a '#' too, which the next test would take for
  // the sign between code and state.
  if (URL.canParse(text)) return fieldsOf(new URL(text).searchParams)
  if (text.includes('#')) {
    // 'a#b#c' gives the code 'a' and the state 'b'; the rest is dropped.
    const [code, state] = text.split('#')
    return { code, state }
  }
  // URLSearchParams ignores a leading '?', so '?code=a&state=b' and 'code=a&state=b' read the
  // same.
  if (text.includes('code=')) return fieldsOf(new URLSearchParams(text))
  return { code: text }
}

async function exchangeAuthorizationCode(
  code: string,
  verifier: string,
  redirectUri: string,
  context: SignInContext,
): Promise<OAuthSecret> {
  // OAuth wants the same redirect_uri here as in the authorization request, and the verifier whose
  // hash was sent there as the challenge.
  const form = {
    grant_type: 'authorization_code',
    client_id: OPENAI_CLIENT_ID,
    code,
    code_verifier: verifier,
    redirect_uri: redirectUri,
  }
  const answer = await askProvider(`${OPENAI_SIGN_IN_URL}/oauth/token`, context, { form })
  if (!answer.ok) {
    const { status, reason } = answer
    throw new Error(reasonText('OpenAI token exchange failed ({status}): {reason}', { status, reason }))
  }
  const accessToken = textOf(answer.fields?.access_token)
  const refreshToken = textOf(answer.fields?.refresh_token)
  const seconds = answer.fields?.expires_in
  // The lifetime has to be a number: the text '3600' is refused like a missing field.
  if (!accessToken || !refreshToken || typeof seconds !== 'number') {
    throw new Error('OpenAI token response missing fields')
  }
  const subject = getAccountIdFromAccessToken(accessToken)
  if (!subject) throw new Error('Failed to extract OpenAI accountId from token')
  // `expires_in` counts seconds from now, so 3600 becomes a time 3,600,000 ms ahead.
  return { type: 'oauth', accessToken, refreshToken, expiresAt: Date.now() + seconds * 1000, subject }
}

/** The token comes straight from OpenAI, so nobody checks its signature. */
function getAccountIdFromAccessToken(token: string): string | undefined {
  // A JWT is three base64url parts joined by dots, with the claims in the second. A token without
  // dots leaves an empty payload, and the result is undefined.
  const payload = Buffer.from(token.split('.')[1] ?? '', 'base64url').toString()
  const accountId = textOf(findObject(parseJsonObject(payload), OPENAI_CLAIM)?.chatgpt_account_id)
  return accountId.trim() ? accountId : undefined
}

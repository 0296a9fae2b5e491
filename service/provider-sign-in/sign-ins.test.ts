/*
 * Runs the four sign-ins against a local server that plays the providers. `contextOf` builds the
 * surroundings: its `fetch` sends provider addresses to that server, and its `openUrl` acts as a
 * user who approves or declines. Tests push faults to change single answers and read
 * `providers.requests` to see what was asked. The rest covers the local callback, pasted codes,
 * aborts and time limits. One server serves all the tests, so its two lists are emptied before
 * each of them.
 */
import { once } from 'node:events'
import { connect, createServer, type AddressInfo } from 'node:net'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import {
  GOOGLE_SIGN_IN,
  MINIMAX_CN_URL,
  MINIMAX_URL,
  OPENAI_SIGN_IN_URL,
  QWEN,
} from '#contract/build-settings'
import type { Fault } from '../../standins/cloud/control'
import { startProviders, type Providers } from '../../standins/providers/server'
import { openCallbackServer } from './callback-server'
import { loginGeminiCliOAuth } from './google-sign-in'
import { loginMiniMaxPortalOAuthFallback } from './minimax-sign-in'
import { loginOpenAICodexOAuth, parseAuthorizationInput } from './openai-sign-in'
import { loginQwenPortalOAuthFallback } from './qwen-sign-in'
import type { SignInContext } from './sign-in'

let providers: Providers
// Port 0 lets the system choose a free port; `providers.url` then tells which.
beforeAll(async () => void (providers = await startProviders({ port: 0 })))
afterAll(() => providers.close())
beforeEach(() => {
  // The arrays are emptied in place, not replaced. A fault left over from one test would otherwise
  // spoil an answer in the next.
  for (const list of [providers.faults, providers.requests]) list.length = 0
  vi.stubEnv('GEMINI_CLI_OAUTH_CLIENT_ID', '310555019-kelvanetrial.apps.googleusercontent.com')
  vi.stubEnv('GEMINI_CLI_OAUTH_CLIENT_SECRET', 'GOCSPX-kelvane-trial')
})

/** The address at the stand-in that takes the place of a provider's. */
function atStandIn(address: string): string {
  const hosts = [
    [[OPENAI_SIGN_IN_URL], 'openai'],
    [GOOGLE_SIGN_IN.split(' '), 'google'],
    [[MINIMAX_URL, MINIMAX_CN_URL], 'minimax'],
    [QWEN.split(' '), 'qwen'],
  ] as const
  // Without a match `name` is undefined and the address stays as it is, which is what the
  // sign-in's own callback on localhost needs.
  const [, name] = hosts.find(([urls]) => urls.some(url => address.startsWith(url))) ?? []
  const { pathname, search } = new URL(address)
  // The provider's name goes before the path: OpenAI's /oauth/token becomes /openai/oauth/token.
  // The faults' `match` texts rely on this.
  return name ? `${providers.url}/${name}${pathname}${search}` : address
}

/** The surroundings of a sign-in whose user decides like this on every page. */
function contextOf(decision: 'approved' | 'declined', changes: Partial<SignInContext> = {}) {
  const logged: string[] = []
  const context: SignInContext = {
    signal: new AbortController().signal,
    region: 'global',
    fetch: (address, init) => fetch(atStandIn(address as string), init),
    log: message => logged.push(message),
    // The decision isn't waited for, as a real browser also returns before the user has decided.
    openUrl: async page => void decide(page, decision),
    showCode: () => undefined,
    // A sign-in that asks for a paste without need fails here at once and doesn't hang.
    askForCode: () => Promise.reject(new Error('The user has nothing to paste')),
    ...changes,
  }
  return { context, logged }
}

/** Sends the user's decision. Answers the address to which the browser is sent then, or the page that it gets. */
async function decide(
  page: string,
  decision: string,
  redirect: 'follow' | 'manual' = 'follow',
): Promise<string> {
  // With 'follow', the request goes on to the local callback as a browser would, and the final
  // page's text is the result. With 'manual', it stops at the redirect and its address is the
  // result.
  const answer = await fetch(atStandIn(page), {
    method: 'POST',
    body: new URLSearchParams({ decision }),
    redirect,
  })
  return answer.headers.get('location') ?? (await answer.text())
}

/**
 * Port 0 makes the system pick a port, which is given back before the sign-in listens on it. Tests
 * thus don't depend on port 1455 being free on the machine.
 */
async function freePort(): Promise<number> {
  const server = createServer().listen(0, '127.0.0.1')
  await once(server, 'listening')
  const { port } = server.address() as AddressInfo
  server.close()
  return port
}

const signIns = {
  // Without `patienceMs` the value is undefined, and the sign-in's own default applies. Each call
  // gets a port of its own.
  openai: async (context: SignInContext, patienceMs?: number) =>
    loginOpenAICodexOAuth(context, { redirectUri: `http://localhost:${await freePort()}/back`, patienceMs }),
  google: async (context: SignInContext, patienceMs?: number) =>
    loginGeminiCliOAuth(context, { redirectUri: `http://127.0.0.1:${await freePort()}/back`, patienceMs }),
  minimax: loginMiniMaxPortalOAuthFallback,
  qwen: loginQwenPortalOAuthFallback,
}

const json = (value: object) => ({ body: JSON.stringify(value) })
/**
 * What a network with a login page of its own may send: HTML where JSON is expected.
 */
const page = { body: '<h1>Welcome to our hotel</h1>' }
const refusal = { httpStatus: 400, ...json({ error: 'unsupported_grant_type' }) }
/**
 * Enough for a complete answer, but 'a' is no JWT, so OpenAI's sign-in can't find an account id in
 * it.
 */
const tokens = { access_token: 'a', refresh_token: 'r', expires_in: 1 }
/**
 * The Google test compares with this very object to decide whether the answer gets the status 403.
 */
const forbidden = { error: { details: [{ reason: 'SECURITY_POLICY_VIOLATED' }] } }

// Each row spoils one request and names a part of the message that the user must see. A `cut`
// connection is told as unreachable, an HTML page as missing fields or an unreadable answer. Some
// rows are nearly right: `expires_in` as the text '1', an address that starts with file:, or a
// lifetime of 0.
test.each<[keyof typeof signIns, request: string, Fault, message: string]>([
  ['openai', 'openai/oauth/token', refusal, 'failed (400): unsupported_grant_type'],
  ['openai', 'openai/oauth/token', page, 'OpenAI token response missing fields'],
  ['openai', 'openai/oauth/token', { cut: true }, "auth.openai.com can't be reached"],
  [
    'openai',
    'openai/oauth/token',
    json({ ...tokens, expires_in: '1' }),
    'OpenAI token response missing fields',
  ],
  ['openai', 'openai/oauth/token', json(tokens), 'Failed to extract OpenAI accountId from token'],
  ['google', 'google/token', refusal, 'Token exchange failed: unsupported_grant_type'],
  ['google', 'google/token', page, 'No refresh token received. Please try again.'],
  ['google', ':loadCodeAssist', { httpStatus: 403, ...page }, 'loadCodeAssist failed: 403 Forbidden'],
  [
    'google',
    ':loadCodeAssist',
    json({ allowedTiers: [{ id: 'standard-tier', isDefault: true }] }),
    'Your Google account requires a Cloud project.',
  ],
  ['google', ':onboardUser', refusal, 'Google project provisioning failed.'],
  ['google', ':onboardUser', json({ done: true }), 'Could not discover or provision a Google Cloud project.'],
  ['minimax', 'oauth/code', json({ user_code: 'ABCD' }), 'returned an incomplete payload'],
  ['minimax', 'oauth/code', json({ user_code: 'ABCD', verification_uri: 'file:///a' }), 'incomplete payload'],
  ['minimax', 'oauth/code', json({ user_code: 'ABCD', verification_uri: 'http://a' }), 'state mismatch'],
  ['minimax', 'oauth/token', page, 'MiniMax OAuth failed: MiniMax OAuth failed to parse response.'],
  [
    'minimax',
    'oauth/token',
    { httpStatus: 500, ...json({ base_resp: { status_msg: 'Busy' } }) },
    'failed: Busy',
  ],
  ['qwen', 'device/code', { httpStatus: 502, ...page }, 'Qwen device authorization failed: 502 Bad Gateway'],
  ['qwen', 'device/code', json({ user_code: 'ABCD', verification_uri: 'http://a' }), 'incomplete payload'],
  ['qwen', 'v1/oauth2/token', json({ access_token: 'a' }), 'returned incomplete token payload.'],
  ['qwen', 'v1/oauth2/token', json({ ...tokens, expires_in: 0 }), 'returned incomplete token payload.'],
])('%s: an odd answer to %s is told', async (provider, match, fault, message) => {
  // The fault has to be in the list before the sign-in starts, because its requests follow one
  // another without a pause for the test.
  providers.faults.push({ match, ...fault })
  await expect(signIns[provider](contextOf('approved').context)).rejects.toThrow(message)
})

// For OpenAI and Google the refusal comes through the local callback, for the other two as an
// answer to the repeated asking.
test.each<[keyof typeof signIns, message: string]>([
  ['openai', 'OAuth error: access_denied'],
  ['google', 'OAuth error: access_denied'],
  ['minimax', 'MiniMax OAuth failed: An error occurred. Please try again later'],
  ['qwen', 'Qwen OAuth failed: access_denied'],
])('%s: a user who declines hears it at once', async (provider, message) => {
  await expect(signIns[provider](contextOf('declined').context)).rejects.toThrow(message)
})

test.each([
  ['a project of their own', { currentTier: {}, cloudaicompanionProject: 'mine' }, 'mine'],
  ['a project that is a record', { currentTier: {}, cloudaicompanionProject: { id: 'mine' } }, 'mine'],
  ['an employer who lets nobody ask', forbidden, 'from-environment'],
])('Google users with %s get no new one', async (_, user, subject) => {
  // Set for every row: the first two thereby also show that the account's own project goes before
  // the one from the environment.
  vi.stubEnv('GOOGLE_CLOUD_PROJECT_ID', 'from-environment')
  providers.faults.push({
    match: ':loadCodeAssist',
    ...json(user),
    ...(user === forbidden && { httpStatus: 403 }),
  })
  const signedIn = await signIns.google(contextOf('approved').context)
  expect(signedIn.tokens).toMatchObject({ subject, email: 'mira@kelvane.test' })
  // Onboarding is the request that would set up a new project, so it must not have been sent.
  expect(providers.requests).not.toContain('POST /google/v1internal:onboardUser')
})

// Google's sign-in ends when its port is taken, unlike OpenAI's, which goes on with a paste. It
// has to notice before the browser opens.
test('Google’s port is taken by another program', async () => {
  const server = createServer().listen(0, '127.0.0.1')
  await once(server, 'listening')
  const { port } = server.address() as AddressInfo
  const openUrl = vi.fn<SignInContext['openUrl']>()
  const signIn = loginGeminiCliOAuth(contextOf('approved', { openUrl }).context, {
    redirectUri: `http://127.0.0.1:${port}/back`,
  })
  await expect(signIn).rejects.toThrow(`Port ${port} is in use by another process.`)
  expect(openUrl).not.toHaveBeenCalled()
  server.close()
})

test.each(['openai', 'google'] as const)(
  '%s: a web page that calls the callback decides nothing',
  async provider => {
    // Gives Google's user a project, so that the sign-in ends soon after the callback. OpenAI's
    // sign-in never asks for this, and the fault stays unused.
    providers.faults.push({
      match: ':loadCodeAssist',
      ...json({ currentTier: {}, cloudaicompanionProject: 'a' }),
    })
    const openUrl = async (address: string) => {
      // 'manual' keeps the genuine callback address from being called before the others.
      const back = await decide(address, 'approved', 'manual')
      // None of these has the right state: some have none, some have 'b'. Each must be refused
      // without ending the sign-in, whether it brings an error or a code.
      for (const query of ['', 'error=Call+0900', 'error=a&state=b', 'code=a', 'code=a&state=b']) {
        await fetch(back.replace(/\?.*/, `?${query}`))
      }
      // The genuine answer still has to count after all the refused ones.
      await fetch(back)
    }
    const { tokens: found } = await signIns[provider](contextOf('approved', { openUrl }).context)
    expect(found.accessToken).toBeTruthy()
  },
)

test('a browser’s spare connection ends with its sign-in, and doesn’t take the next one’s code', async () => {
  const port = await freePort()
  const { signal } = new AbortController()
  const server = await openCallbackServer(
    `http://127.0.0.1:${port}`,
    () => ({ status: 200, body: '' }),
    signal,
  )
  // Browsers open connections ahead of need. This one never sends a request, so the server can't
  // wait for it to finish.
  const spare = connect(port, '127.0.0.1')
  await once(spare, 'connect')
  server.close()
  // A server that merely stopped listening would leave the connection open, and this wait would
  // not end. Listening for 'close' only now is early enough, since the event can't come before the
  // test yields.
  await expect(once(spare, 'close')).resolves.toBeDefined()
})

// The browser does nothing at first, so the 10 ms of patience run out and the question is asked.
// The approval then comes from inside the question, whose own promise never settles: the code can
// only have come through the callback.
test('OpenAI’s callback also counts while the user is asked for the code', async () => {
  let question: AbortSignal | undefined
  const { context } = contextOf('approved', {
    openUrl: async () => undefined,
    askForCode: async ({ authorizationUrl }, signal) => {
      question = signal
      expect(await decide(authorizationUrl, 'approved')).toContain('Authentication successful')
      return await new Promise<never>(() => undefined)
    },
  })
  expect((await signIns.openai(context, 10)).tokens.subject).toBe('account-mira')
  // The question has to be closed although the user never answered it.
  expect(question?.aborted).toBe(true)
})

test('a sign-in at OpenAI that the user has abandoned gives its port back', async () => {
  const redirectUri = `http://localhost:${await freePort()}/back`
  const { context } = contextOf('approved', {
    openUrl: async () => undefined,
    askForCode: (_, signal) =>
      new Promise((_resolve, reject) => {
        // Rejecting with the signal's reason, as a real question would, is what carries the
        // time-out's message to the sign-in.
        signal.addEventListener('abort', () => reject(signal.reason))
      }),
  })
  // With 1 ms for each wait, the sign-in passes from the callback to the question and gives up
  // almost at once.
  const signIn = loginOpenAICodexOAuth(context, { redirectUri, patienceMs: 1, pastePatienceMs: 1 })
  await expect(signIn).rejects.toThrow('OAuth login timed out.')
  // Nobody listens at the address any longer, so the connection itself fails.
  await expect(fetch(redirectUri)).rejects.toThrow('fetch failed')
})

// The rows cover a whole address, a code with its state behind '#', a query and a bare code. In
// the second, the spaces and the third part are dropped.
test.each([
  ['http://localhost:1455/auth/callback?code=a&state=b', { code: 'a', state: 'b' }],
  [' a#b#c ', { code: 'a', state: 'b' }],
  ['?code=a&state=b', { code: 'a', state: 'b' }],
  ['a', { code: 'a' }],
])('%s is a pasted code', (text, parsed) => expect(parseAuthorizationInput(text)).toEqual(parsed))

test('a code is asked about until the user has decided, through a network that fails now and then', async () => {
  const pages: string[] = []
  const showCode = vi.fn<SignInContext['showCode']>()
  // The promise never resolves, as with a browser that hangs.
  const openUrl = (address: string) => new Promise<void>(() => pages.push(address))
  const { context } = contextOf('approved', { openUrl, showCode })
  providers.faults.push({ match: 'oauth/token', cut: true })
  const signIn = loginMiniMaxPortalOAuthFallback(context)
  // Two requests for the token show that neither the cut connection nor an undecided user has
  // ended the sign-in.
  await vi.waitFor(() => expect(providers.requests.filter(one => one.endsWith('token'))).toHaveLength(2))
  expect(showCode).toHaveBeenCalledWith({ verificationUri: pages[0], userCode: expect.any(String) })
  // The user decides only now, so the earlier requests can't have brought the tokens.
  await decide(pages[0] ?? '', 'approved')
  expect((await signIn).tokens.accessToken).toMatch(/^access-/)
})

test.each(Object.values(signIns))('a sign-in that nobody wants any more stops at once', async signIn => {
  const controller = new AbortController()
  // Aborting when the page opens places the abort in the middle of the sign-in, after its first
  // steps have succeeded.
  const openUrl = async () => controller.abort()
  const { context } = contextOf('approved', { signal: controller.signal, openUrl })
  await expect(signIn(context)).rejects.toThrow('aborted')
})

test('a provider that never answers is given up', async () => {
  // Just these two are faked, so that promises and the clock go on as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const silent = (_: unknown, init?: RequestInit) =>
    new Promise<never>((_resolve, reject) => {
      // This `fetch` settles only through its signal, so the sign-in has to set a time limit
      // itself.
      init?.signal?.addEventListener('abort', () => reject(init.signal?.reason))
    })
  const signIn = loginQwenPortalOAuthFallback(contextOf('approved', { fetch: silent }).context)
  // Passes the 30 seconds that a provider gets for its answer without really waiting.
  vi.advanceTimersByTime(30_000)
  await expect(signIn).rejects.toThrow("chat.qwen.ai doesn't answer")
  vi.useRealTimers()
})

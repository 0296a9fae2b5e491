import { beforeEach, expect, test, vi } from 'vitest'
import type { ProviderAccount } from '#contract/providers'
import type { ProviderService } from '../providers/provider-service'
import { RuntimeSyncError } from '../providers/provider-runtime-sync'
import { BROWSER_SIGN_INS } from './browser-sign-ins'
import { DEVICE_SIGN_INS } from './device-sign-ins'
import { OAuthManager } from './oauth-manager'
import type { SignedIn, SignIn, SignInContext } from './sign-in'

const tokens = { type: 'oauth', accessToken: 'a', refreshToken: 'r', expiresAt: 1 } as const
const stored = new Map<string, ProviderAccount>()
const createAccount = vi.fn<ProviderService['createAccount']>()
let defaultId: string | undefined
const setDefaultAccount = vi.fn<ProviderService['setDefaultAccount']>()
beforeEach(() => {
  stored.clear()
  defaultId = undefined
  setDefaultAccount.mockImplementation(async id => {
    defaultId = id
    return {}
  })
  createAccount.mockImplementation(async record => {
    const account = record as unknown as ProviderAccount
    stored.set(account.id, account)
    return account
  })
})

/** A manager whose providers all sign in with the test's own function. */
function createManager(signIn: SignIn['signIn'], fields: Record<string, SignIn> = BROWSER_SIGN_INS) {
  const signIns = Object.fromEntries(Object.entries(fields).map(([type, one]) => [type, { ...one, signIn }]))
  const opened: string[] = []
  const manager = new OAuthManager(
    'Test',
    signIns,
    {
      getAccount: id => stored.get(id) ?? null,
      createAccount,
      getDefaultAccountId: () => defaultId,
      setDefaultAccount,
    },
    undefined,
    async address => void opened.push(address),
  )
  const events: string[] = []
  manager.on('oauth:start', ({ accountId }) => events.push(`start ${accountId}`))
  manager.on('oauth:code', ({ accountId }) => events.push(`code ${accountId}`))
  manager.on('oauth:success', ({ accountId }) => events.push(`success ${accountId}`))
  manager.on('oauth:error', ({ accountId, message }) => events.push(`error ${accountId}: ${message}`))
  return { manager, events, opened }
}

test('what a replaced or stopped sign-in still brings changes nothing', async () => {
  const begun: {
    context: SignInContext
    finish: (result: SignedIn) => void
    fail: (error: Error) => void
  }[] = []
  const { manager, events, opened } = createManager(
    context => new Promise((finish, fail) => begun.push({ context, finish, fail })),
  )
  const ends = ['first', 'second', 'third'].map(accountId => manager.startFlow('google', { accountId }))
  const [first, second, third] = begun
  first?.context.showCode({ verificationUri: 'https://a.test', userCode: 'ABCD' })
  await expect(first?.context.openUrl('https://a.test')).rejects.toThrow('cancelled')
  await expect(
    first?.context.askForCode({ authorizationUrl: '', message: '' }, first.context.signal),
  ).rejects.toThrow('cancelled')
  first?.finish({ tokens })
  second?.fail(new Error('Too late'))
  expect(await Promise.all(ends.slice(0, 2))).toEqual([false, false])
  third?.finish({ tokens })
  expect(await ends[2]).toBe(true)
  expect(events).toEqual(['start first', 'start second', 'start third', 'success third'])
  expect([...stored.keys()]).toEqual(['third'])
  expect(opened).toEqual([])
})

test('a pasted code is taken once, and only while somebody waits for it', async () => {
  const { manager } = createManager(async ({ askForCode, signal }) => {
    const code = await askForCode({ authorizationUrl: 'https://a.test', message: 'Paste it' }, signal)
    return { tokens: { ...tokens, accessToken: code } }
  })
  expect(manager.submitManualCode('early')).toBe(false)
  const end = new Promise(resolve => manager.once('oauth:success', resolve))
  expect(await manager.startFlow('openai')).toBe(true)
  expect(['  ', ' code ', 'again'].map(text => manager.submitManualCode(text))).toEqual([false, true, false])
  await end
  expect(createAccount).toHaveBeenLastCalledWith(expect.anything(), { ...tokens, accessToken: 'code' })
})

test('only web pages are opened, whatever a server answers', async () => {
  const { manager, events, opened } = createManager(async ({ openUrl }) => {
    await openUrl('https://a.test/')
    await openUrl('file:///usr/bin/true')
    return { tokens }
  })
  await manager.startFlow('google')
  expect(opened).toEqual(['https://a.test/'])
  expect(events.at(-1)).toContain('error google')
})

test.each<[string, Error | undefined, string, string[]]>([
  ['nothing can be stored', new Error('The secure storage is unavailable'), 'error x: The secure', []],
  ['the agents don’t get the tokens', new RuntimeSyncError(new Error('Disk full')), 'error x: Disk', ['x']],
  [
    'only the models aren’t known yet',
    new RuntimeSyncError(new Error('Disk full'), true),
    'success x',
    ['x'],
  ],
])('when %s, the sign-in ends accordingly, and once', async (_, failure, event, accounts) => {
  createAccount.mockImplementationOnce(async record => {
    if (failure instanceof RuntimeSyncError) stored.set('x', record as unknown as ProviderAccount)
    throw failure
  })
  const { manager, events } = createManager(async () => ({ tokens }), DEVICE_SIGN_INS)
  await manager.startFlow('minimax-portal', { accountId: 'x' })
  expect(events).toEqual(['start x', expect.stringContaining(event)])
  expect([...stored.keys()]).toEqual(accounts)
})

test.each([
  ['minimax-portal', undefined, 'x'],
  ['minimax-portal', 'a', 'a'],
  ['google', undefined, undefined],
])('after a sign-in at %s, with %s as the default account before, it is %s', async (type, before, after) => {
  defaultId = before
  const { manager } = createManager(async () => ({ tokens }), { ...BROWSER_SIGN_INS, ...DEVICE_SIGN_INS })
  await manager.startFlow(type, { accountId: 'x' })
  expect(defaultId).toBe(after)
})

test('a sign-in has succeeded though its account can’t become the default', async () => {
  setDefaultAccount.mockRejectedValue(new Error('Disk full'))
  const { manager, events } = createManager(async () => ({ tokens }), DEVICE_SIGN_INS)
  await manager.startFlow('minimax-portal', { accountId: 'x' })
  expect(events).toEqual(['start x', 'success x'])
})

const existing = {
  id: 'x',
  label: 'Mine',
  headers: { 'X-Team': 'a' },
  fallbackModels: ['b'],
  fallbackAccountIds: ['y'],
  enabled: false,
  createdAt: 'long ago',
  metadata: { note: 1, email: 'old@a.test' },
}
test.each<[type: string, model: string | undefined, SignedIn, expected: object]>([
  ['openai', 'openai/gpt-5.4', { tokens }, { model: 'gpt-5.3-codex', headers: undefined }],
  [
    'openai',
    'openai-codex/gpt-6',
    { tokens },
    { model: 'gpt-6', metadata: { note: 1, resourceUrl: 'openai-codex' } },
  ],
  ['google', ' ', { tokens }, { model: 'gemini-3-pro-preview' }],
  [
    'google',
    'a/b/c',
    { tokens: { ...tokens, email: 'mira@a.test' } },
    { model: 'c', metadata: { note: 1, email: 'mira@a.test', resourceUrl: 'google-gemini-cli' } },
  ],
  ['minimax-portal', undefined, { tokens }, { headers: existing.headers, model: 'MiniMax-M2.7' }],
  [
    'minimax-portal-cn',
    'b',
    { tokens, baseUrl: 'a.test/v1/' },
    { model: 'b', baseUrl: 'https://a.test/anthropic' },
  ],
  [
    'minimax-portal',
    'b',
    { tokens, baseUrl: 'http://a.test/anthropic/v1' },
    { baseUrl: 'http://a.test/anthropic' },
  ],
  ['qwen-portal', undefined, { tokens, baseUrl: 'a.test/v1//' }, { baseUrl: 'https://a.test/v1' }],
  ['qwen-portal', undefined, { tokens }, { baseUrl: 'https://portal.qwen.ai/v1' }],
])('an account of %s with the model %s keeps what isn’t new', async (type, model, signedIn, expected) => {
  stored.set('x', { ...existing, vendorId: type, model } as unknown as ProviderAccount)
  const { manager } = createManager(async () => signedIn, { ...BROWSER_SIGN_INS, ...DEVICE_SIGN_INS })
  const end = new Promise(resolve => manager.once('oauth:success', resolve))
  await manager.startFlow(type, { accountId: 'x' })
  await end
  const { label, fallbackModels, fallbackAccountIds, enabled, createdAt } = existing
  const kept = { label, fallbackModels, fallbackAccountIds, enabled, createdAt }
  expect(stored.get('x')).toMatchObject({ ...kept, ...expected })
})

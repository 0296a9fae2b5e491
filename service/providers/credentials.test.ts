import {
  cpSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { safeStorage } from 'electron'
import { transformWithOxc } from 'vite'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import type { GatewayStatus } from '#contract/gateway-status'
import { logger } from '../core/logger'
import { openCredentialDatabase } from './credential-database'
import { syncAllProviderAuthToRuntime } from './provider-runtime-sync'
import { createProviderService } from './provider-service'

// With a runtime that keeps the credentials in a database. The store is opened once, so all tests have the same home.
const home = mkdtempSync(join(tmpdir(), 'credentials-'))
const CONFIG = '.openclaw/openclaw.json'
const DATABASE = '.openclaw/database/credentials.json'
const MODULE = 'node_modules/openclaw/dist/plugin-sdk/provider-auth.js'

const providers = createProviderService({
  getStatus: (): GatewayStatus => ({ state: 'running', port: 1 }),
  debouncedReload: () => undefined,
  debouncedRestart: () => undefined,
})

beforeAll(async () => {
  for (const name of ['HOME', 'USERPROFILE', 'TERNWICK_REPO_ROOT']) vi.stubEnv(name, home)
  for (const name of ['XDG_CONFIG_HOME', 'APPDATA']) vi.stubEnv(name, join(home, 'config'))
  cpSync('standins/runtime/files', join(home, 'node_modules/openclaw'), { recursive: true })
  cpSync('standins/runtime/own-plugins', join(home, 'node_modules/openclaw/dist/extensions'), {
    recursive: true,
  })
  const source = 'standins/runtime/provider-auth.ts'
  const { code } = await transformWithOxc(readFileSync(source, 'utf8'), source)
  write(MODULE, code)
})
beforeEach(() => {
  for (const folder of ['.openclaw', 'config']) rmSync(join(home, folder), { recursive: true, force: true })
  write(CONFIG, { agents: { list: agents } })
})
afterAll(() => {
  vi.unstubAllEnvs()
  rmSync(home, { recursive: true })
})

function write(path: string, content: string | object): void {
  mkdirSync(dirname(join(home, path)), { recursive: true })
  writeFileSync(join(home, path), typeof content === 'string' ? content : JSON.stringify(content))
}
const read = (path: string) => JSON.parse(readFileSync(join(home, path), 'utf8')) as object
const fileOf = (agentId: string) => `.openclaw/agents/${agentId}/agent/auth-profiles.json`
const keyOf = (provider: string, key: string) => ({ type: 'api_key', provider, key })
const tokensOf = (provider: string, expires: number) => ({
  type: 'oauth',
  provider,
  access: `a${expires}`,
  refresh: `r${expires}`,
  expires,
})
const agents = [{ id: 'main' }, { id: 'sales' }]
const tokens = { type: 'oauth', accessToken: 'a1', refreshToken: 'r', expiresAt: 1 } as const
const openai = { id: 'openai-1', vendorId: 'openai', label: '工作 👩‍💻' }

/** What an agent tells the providers, by the names of its credentials. */
async function credentialsOf(agentId: string): Promise<unknown> {
  return (await openCredentialDatabase([agentId]))?.agents.get(agentId)?.profiles
}

/** As the runtime's own commands do, which also name in `openclaw.json` what they have stored. */
async function give(profiles: Record<string, object>, agentId?: string): Promise<void> {
  await openCredentialDatabase([], [{ agentId, parts: { profiles } }])
  write(CONFIG, { ...read(CONFIG), auth: { profiles } })
}

test('every agent has a saved key until it is deleted, also one that had a key of its own', async () => {
  await providers.createAccount(openai, 'sk-1')
  await give({ 'openai:default': keyOf('openai', 'sk-own') }, 'sales')
  await syncAllProviderAuthToRuntime()
  expect(await credentialsOf('sales')).toMatchObject({ 'openai:default': { key: 'sk-own' } })
  await providers.updateAccount(openai.id, {}, 'sk-2')
  for (const agentId of ['main', 'sales', 'new'])
    expect(await credentialsOf(agentId)).toEqual({ 'openai:default': keyOf('openai', 'sk-2') })
  await providers.deleteAccount(openai.id)
  expect(await credentialsOf('sales')).toEqual({})
  expect(existsSync(join(home, fileOf('main')))).toBe(false)
})

test('credentials that the runtime was given by its own commands make an account', async () => {
  await providers.listAccounts()
  await give({ 'anthropic:manual': keyOf('anthropic', 'sk-ant-0123456789') })
  expect(await providers.listAccounts()).toMatchObject([{ vendorId: 'anthropic', hasKey: true }])
})

test('tokens that the runtime has renewed come back with their account', async () => {
  await providers.createAccount({ ...openai, id: 'mine', authMode: 'oauth_browser' }, tokens)
  const renewed = tokensOf('openai', 2)
  await give({ 'openai:default': renewed })
  await providers.createAccount(openai, 'sk-1')
  expect(await credentialsOf('main')).toEqual({ 'openai:default': keyOf('openai', 'sk-1') })
  await providers.setDefaultAccount('mine')
  expect(await credentialsOf('main')).toEqual({ 'openai:default': renewed })
})

test('a home folder of an earlier runtime is taken over: newest tokens, own keys, another name and model', async () => {
  const model = 'gpt-5.3-codex'
  await providers.createAccount({ ...openai, id: 'mine', authMode: 'oauth_browser', model }, tokens)
  await providers.setDefaultAccount('mine')
  rmSync(join(home, '.openclaw/database'), { recursive: true })
  const profilesOf = (expires: number, key: string) => ({
    profiles: {
      'openai-codex:default': tokensOf('openai-codex', expires),
      'groq:default': keyOf('groq', key),
    },
  })
  write(fileOf('main'), profilesOf(2, 'gsk-main'))
  write(fileOf('sales'), profilesOf(3, 'gsk-sales'))
  write(fileOf('former'), { profiles: { 'anthropic:default': keyOf('anthropic', 'sk-ant-former') } })
  write(CONFIG, {
    ...read(CONFIG),
    agents: {
      defaults: { model: { primary: `openai-codex/${model}` } },
      list: [
        { id: 'main', model: { fallbacks: ['groq/openai-codex/x', 'openai-codex/gpt-5.5'] } },
        { id: 'sales', model: `openai-codex/${model}` },
      ],
    },
    auth: { profiles: {} },
  })

  const told = vi.spyOn(logger, 'info')
  // The page lists the accounts while the gateway is launched.
  await Promise.all([providers.listAccounts(), syncAllProviderAuthToRuntime()])
  expect(told.mock.calls.filter(([line]) => String(line).includes('has taken over'))).toHaveLength(1)
  const signIn = tokensOf('openai', 3)
  expect(await credentialsOf('main')).toEqual({
    'openai:default': signIn,
    'groq:default': keyOf('groq', 'gsk-main'),
  })
  expect(await credentialsOf('sales')).toEqual({
    'openai:default': signIn,
    'groq:default': keyOf('groq', 'gsk-sales'),
  })
  expect(await credentialsOf('former')).toHaveProperty('anthropic:default.key', 'sk-ant-former')
  expect(read(CONFIG)).toMatchObject({
    agents: {
      defaults: { model: { primary: 'openai/gpt-5.6-terra' } },
      list: [
        { model: { fallbacks: ['groq/openai-codex/x', 'openai/gpt-5.5'] } },
        { model: 'openai/gpt-5.6-terra' },
      ],
    },
  })
  expect(readdirSync(join(home, fileOf('main'), '..'))).toEqual([])
})

test('somebody’s own keys, sign-ins and address at OpenAI outlive the new name of our sign-in', async () => {
  await syncAllProviderAuthToRuntime()
  await providers.createAccount({ ...openai, id: 'openai', authMode: 'oauth_browser' }, tokens)
  await providers.setDefaultAccount('openai')
  rmSync(join(home, '.openclaw/database'), { recursive: true })
  const profiles = {
    'openai-codex:default': tokensOf('openai-codex', 2),
    'openai-codex:mira@kelvane.test': tokensOf('openai-codex', 3),
    'openai:default': keyOf('openai', 'sk-own'),
  }
  write(fileOf('main'), { profiles })
  const baseUrl = 'https://proxy.test/v1'
  write(CONFIG, { agents: { list: agents }, models: { providers: { openai: { baseUrl } } } })

  await providers.listAccounts()
  // Nothing moves as long as it can't be stored.
  const locked = vi.spyOn(safeStorage, 'isEncryptionAvailable').mockReturnValue(false)
  await syncAllProviderAuthToRuntime()
  locked.mockRestore()
  await syncAllProviderAuthToRuntime()
  expect(await credentialsOf('main')).toEqual({
    'openai:default': tokensOf('openai', 2),
    'openai-codex:mira@kelvane.test': tokensOf('openai-codex', 3),
  })
  expect(read(CONFIG)).toHaveProperty('models.providers', {})
  const [other] = (await providers.listAccounts()).filter(({ id }) => id !== 'openai')
  expect(other).toMatchObject({ vendorId: 'openai', baseUrl })
  expect(providers.getApiKey(`${other?.id}`)).toBe('sk-own')
})

test('tokens that the runtime is renewing are waited for', async () => {
  await syncAllProviderAuthToRuntime()
  await providers.createAccount({ ...openai, authMode: 'oauth_browser' }, { ...tokens, expiresAt: 2 })
  const mark = 'openclaw-oauth-refresh-fence:v1:0'
  const hold = (profile: object) => write(DATABASE, { shared: { profiles: { 'openai:default': profile } } })
  hold({ ...tokensOf('openai', 1), access: mark, refresh: mark })
  const renewal = sleep(500).then(() => {
    // The runtime drops the new tokens if its mark is gone.
    if (JSON.stringify(read(DATABASE)).includes(mark)) hold(tokensOf('openai', 3))
  })
  await syncAllProviderAuthToRuntime()
  await renewal
  expect(await credentialsOf('main')).toEqual({ 'openai:default': tokensOf('openai', 3) })
})

/** During the work, the runtime's module fails at this place of its code. */
async function failingAt(place: string, work: () => Promise<unknown>, when = 'true'): Promise<void> {
  const working = readFileSync(join(home, MODULE), 'utf8')
  expect(working).toContain(place)
  write(MODULE, working.replace(place, `if (${when}) throw new Error("The disk is full"); ${place}`))
  await work()
  write(MODULE, working)
}

test.each([
  ['before it is stored', 'if (updater(store))', () => syncAllProviderAuthToRuntime()],
  ['after it is stored', 'return store;', () => providers.updateAccount(openai.id, {}, 'sk-1')],
])('a key with which the runtime fails %s is there after the next try', async (_, place, tryAgain) => {
  await syncAllProviderAuthToRuntime()
  await failingAt(place, () => expect(providers.createAccount(openai, 'sk-1')).rejects.toThrow('at present'))
  expect(existsSync(join(home, fileOf('main')))).toBe(false)
  await tryAgain()
  expect(await credentialsOf('main')).toEqual({ 'openai:default': keyOf('openai', 'sk-1') })
})

test('tokens outlive a lost answer, though the runtime has renewed them since', async () => {
  await syncAllProviderAuthToRuntime()
  const signIn = { ...openai, authMode: 'oauth_browser' }
  await failingAt('return store;', () =>
    expect(providers.createAccount(signIn, { ...tokens, subject: 'mira' })).rejects.toThrow('at present'),
  )
  const renewed = { ...tokensOf('openai', 2), projectId: 'mira' }
  await openCredentialDatabase([], [{ parts: { profiles: { 'openai:default': renewed } } }])
  await syncAllProviderAuthToRuntime()
  expect(await credentialsOf('main')).toEqual({ 'openai:default': renewed })
})

test('an agent’s own key outlives a takeover that breaks off', async () => {
  for (const id of ['main', 'sales'])
    write(fileOf(id), { profiles: { 'groq:default': keyOf('groq', `gsk-${id}`) } })
  // The first change succeeds, and makes the database.
  await failingAt('const stores = readStores()', syncAllProviderAuthToRuntime, 'existsSync(databasePath())')
  await syncAllProviderAuthToRuntime()
  expect(await credentialsOf('sales')).toEqual({ 'groq:default': keyOf('groq', 'gsk-sales') })
})

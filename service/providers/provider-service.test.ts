import { chmodSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { afterAll, beforeEach, expect, test, vi } from 'vitest'
import { app } from 'electron'
import type { GatewayStatus } from '#contract/gateway-status'
import { loadProviderEnv } from './provider-environment'
import { RuntimeSyncError, syncAllProviderAuthToRuntime } from './provider-runtime-sync'
import { createProviderService } from './provider-service'

// The store is opened once, so that all tests have the same home.
const home = mkdtempSync(join(tmpdir(), 'providers-'))
const CONFIG = '.openclaw/openclaw.json'
const PROFILES = '.openclaw/agents/main/agent/auth-profiles.json'
const MODELS = '.openclaw/agents/main/agent/models.json'

const gateway = {
  getStatus: (): GatewayStatus => ({ state: 'running', port: 1 }),
  debouncedReload: vi.fn<() => void>(),
  debouncedRestart: vi.fn<() => void>(),
}
const providers = createProviderService(gateway)

beforeEach(() => {
  vi.stubEnv('HOME', home)
  vi.stubEnv('USERPROFILE', home)
  vi.stubEnv('XDG_CONFIG_HOME', join(home, 'config'))
  vi.stubEnv('TERNWICK_REPO_ROOT', home)
  vi.clearAllMocks()
  for (const folder of ['.openclaw', 'config']) rmSync(join(home, folder), { recursive: true, force: true })
  return () => vi.unstubAllEnvs()
})
afterAll(() => rmSync(home, { recursive: true }))

const storePath = () => join(app.getPath('userData'), 'pendrix-providers.json')
const read = (path: string): unknown => JSON.parse(readFileSync(join(home, path), 'utf8'))
function write(path: string, document: object): void {
  mkdirSync(dirname(join(home, path)), { recursive: true })
  writeFileSync(join(home, path), JSON.stringify(document))
}
const listedIds = async () => (await providers.listAccounts()).map(({ id }) => id)
const openai = { vendorId: 'openai', label: 'OpenAI' }
const tokens = { type: 'oauth', accessToken: 'a', refreshToken: 'r', expiresAt: 1 } as const

test('a new account reaches the store, every agent and the gateway; its key is nowhere else', async () => {
  write(CONFIG, { agents: { list: [{ id: 'main' }, { id: 'sales' }, { id: '../odd' }] } })
  const account = { id: 'moonshot-1', vendorId: 'moonshot', label: 'Work' }
  await providers.createAccount(account, ' sk-0123456789abc ')
  expect(read(CONFIG)).toMatchObject({ models: { providers: { moonshot: { apiKey: 'MOONSHOT_API_KEY' } } } })
  const profile = { type: 'api_key', provider: 'moonshot', key: 'sk-0123456789abc' }
  for (const path of [PROFILES, PROFILES.replace('main', 'sales')]) {
    expect(read(path)).toMatchObject({ profiles: { 'moonshot:default': profile } })
  }
  expect(await providers.listAccounts()).toMatchObject([
    { ...account, hasKey: true, keyMasked: 'sk-0********9abc' },
  ])
  expect(gateway.debouncedReload).toHaveBeenCalled()
  expect(await loadProviderEnv()).toMatchObject({ providerEnv: { MOONSHOT_API_KEY: 'sk-0123456789abc' } })
  for (const path of [join(home, CONFIG), storePath()]) {
    expect(readFileSync(path, 'utf8')).not.toContain('0123456789')
  }
})

const orders = (steps: string[]): string[][] =>
  steps.length === 0
    ? [[]]
    : steps.flatMap(step => orders(steps.filter(other => other !== step)).map(others => [step, ...others]))

test('two accounts of one provider share its place in the runtime, in whatever order things happen', async () => {
  for (const order of orders(['save b', 'default a', 'default b', 'delete a'])) {
    /** The accounts in the order in which they were saved. */
    let saved: string[] = []
    let chosen: string | undefined
    for (const step of ['save a', ...order, 'delete a', 'delete b']) {
      const [action, id = ''] = step.split(' ')
      if (action === 'delete') {
        await providers.deleteAccount(id)
        saved = saved.filter(other => other !== id)
        if (chosen === id) chosen = undefined
      } else if (action === 'save') {
        await providers.createAccount({ ...openai, id, updatedAt: `${saved.length}` }, `key of ${id}`)
        saved.push(id)
      } else if (saved.includes(id)) {
        await providers.setDefaultAccount(id)
        chosen = id
      }
      const used = chosen ?? saved.at(-1)
      const { profiles } = read(PROFILES) as { profiles: Record<string, { key: string }> }
      expect({ order, step, key: profiles['openai:default']?.key, listed: await listedIds() }).toEqual({
        order,
        step,
        key: used && `key of ${used}`,
        listed: saved,
      })
    }
  }
})

test('what somebody has written by hand outlives other accounts, renames and new defaults', async () => {
  const byHand = {
    models: {
      providers: { openai: { apiKey: 'sk-by-hand' }, anthropic: { apiKey: 'sk-other', region: 'eu' } },
    },
    agents: { defaults: { model: { primary: 'openai/gpt-old', fallbacks: ['groq/small'] } } },
    commands: { restart: true },
    gateway: { mode: 'local' },
  }
  write(CONFIG, byHand)
  expect(await providers.listAccounts()).toMatchObject([
    { id: 'openai', isDefault: true },
    { id: 'anthropic' },
  ])
  for (const id of await listedIds()) {
    await providers.updateAccount(id, { label: 'Renamed' })
    await providers.createAccount({ id: `${id}-2`, vendorId: id }, 'sk-second')
  }
  // The key of an account that gives way is still there.
  expect((await providers.listAccounts()).filter(({ hasKey }) => !hasKey)).toEqual([])
  // The default account keeps its place, and the other one gives way.
  expect(read(CONFIG)).toMatchObject({ models: { providers: { openai: byHand.models.providers.openai } } })
  expect(read(CONFIG)).not.toHaveProperty('models.providers.anthropic')
  await providers.setDefaultAccount('openai-2')
  expect(readFileSync(join(home, CONFIG), 'utf8')).not.toMatch(/by-hand|groq/)
  expect(readFileSync(storePath(), 'utf8')).not.toMatch(/by-hand|groq/)

  vi.stubEnv('KELVANE_NO_KEYCHAIN', '1')
  expect(await listedIds()).toHaveLength(4)
  await expect(providers.setDefaultAccount('openai')).rejects.toThrow('secure storage')
  vi.stubEnv('KELVANE_NO_KEYCHAIN', '')
  await providers.setDefaultAccount('openai')
  for (const id of ['openai-2', 'anthropic-2']) await providers.deleteAccount(id)
  expect(read(CONFIG)).toEqual(byHand)

  for (const id of await listedIds()) await providers.updateAccount(id, {}, 'sk-chosen')
  expect(read(CONFIG)).toMatchObject({
    models: { providers: { openai: { apiKey: 'OPENAI_API_KEY' }, anthropic: { region: 'eu' } } },
  })
  expect(read(CONFIG)).not.toHaveProperty('models.providers.anthropic.apiKey')
})

test('fallback models written by hand stay when the account signs in, and when the model itself is missing', async () => {
  const storedModel = () => (read(CONFIG) as { agents: object }).agents
  const fallbacks = ['groq/small']
  const agents = { defaults: { model: { primary: 'openai/gpt-old', fallbacks } } }
  write(CONFIG, { models: { providers: { openai: {} } }, agents })
  expect(await providers.listAccounts()).toMatchObject([{ id: 'openai', isDefault: true }])
  await providers.createAccount({ ...openai, id: 'openai', authMode: 'oauth_browser' }, tokens)
  const signedIn = { defaults: { model: { primary: 'openai-codex/gpt-5.4', fallbacks } } }
  expect(storedModel()).toEqual(signedIn)
  write(CONFIG, { agents: { defaults: { model: { fallbacks } } } })
  await syncAllProviderAuthToRuntime()
  expect(storedModel()).toEqual(signedIn)
})

test('a fallback is replaced where it stands when its account signs in, also in what is set aside', async () => {
  const hasFallbacks = (...fallbacks: string[]) => ({ agents: { defaults: { model: { fallbacks } } } })
  await providers.createAccount({ ...openai, id: 'o' }, 'sk-o')
  for (const id of ['anthropic', 'google']) {
    await providers.createAccount({ id, vendorId: id, fallbackAccountIds: ['o'] }, `sk-${id}`)
    await providers.setDefaultAccount(id)
    expect(read(CONFIG)).toMatchObject(hasFallbacks('openai/gpt-5.4'))
    const text = readFileSync(join(home, CONFIG), 'utf8')
    writeFileSync(
      join(home, CONFIG),
      text.replace('"openai/gpt-5.4"', '"groq/a", "openai/gpt-5.4", "groq/b"'),
    )
  }
  await providers.createAccount({ ...openai, id: 'o', authMode: 'oauth_browser' }, tokens)
  const revised = hasFallbacks('groq/a', 'openai-codex/gpt-5.4', 'groq/b')
  expect(read(CONFIG)).toMatchObject(revised)
  await providers.setDefaultAccount('anthropic')
  expect(read(CONFIG)).toMatchObject(revised)
})

test('an entry written by hand beside a sign-in comes back when the account that took its place is deleted', async () => {
  await providers.createAccount({ ...openai, id: 'openai', authMode: 'oauth_browser' }, tokens)
  const byHand = { baseUrl: 'https://company.test/v1', apiKey: 'sk-by-hand' }
  write(CONFIG, { models: { providers: { openai: byHand } } })
  expect(await listedIds()).toEqual(['openai'])
  await providers.createAccount({ ...openai, id: 'new' }, 'sk-new')
  expect(read(CONFIG)).toMatchObject({ models: { providers: { openai: { apiKey: 'OPENAI_API_KEY' } } } })
  await providers.deleteAccount('new')
  expect(read(CONFIG)).toHaveProperty('models.providers.openai', byHand)
})

test('a key written by hand stays when its account signs in instead, and a key that the user has typed goes', async () => {
  const byHand = { baseUrl: 'https://company.test/v1', apiKey: 'sk-by-hand' }
  write(CONFIG, { models: { providers: { openai: byHand } } })
  await listedIds()
  const signIn = (id: string) =>
    providers.createAccount({ ...openai, id, authMode: 'oauth_browser' }, { ...tokens, accessToken: id })
  await signIn('openai')
  expect(read(CONFIG)).toHaveProperty('models.providers.openai', byHand)
  expect(await listedIds()).toEqual(['openai'])

  write(CONFIG, {})
  await providers.createAccount({ ...openai, id: 'typed' }, 'sk-typed')
  await signIn('typed')
  expect(read(CONFIG)).toHaveProperty('models.providers', {})
  expect(JSON.stringify(read(PROFILES))).not.toContain('sk-typed')
})

test('a sign-in in the place of a key reaches the agents though openclaw.json can’t be read', async () => {
  const config = { models: { providers: { openai: { apiKey: 'sk-by-hand' } } } }
  write(CONFIG, config)
  await listedIds()
  writeFileSync(join(home, CONFIG), '{ "models": ')
  const signIn = providers.createAccount({ ...openai, id: 'openai', authMode: 'oauth_browser' }, tokens)
  await expect(signIn).rejects.toMatchObject({ hasCredentials: true })
  expect(read(PROFILES)).toMatchObject({ profiles: { 'openai-codex:default': { access: 'a' } } })
  write(CONFIG, config)
  await syncAllProviderAuthToRuntime()
  expect(read(CONFIG)).toMatchObject(config)
})

test('a key for a provider that somebody has just configured goes to its address, and replaces the one there', async () => {
  const entry = { baseUrl: 'https://api.deepseek.com', api: 'openai-completions' }
  write(CONFIG, { models: { providers: { deepseek: { ...entry, apiKey: 'sk-by-hand' } } } })
  await providers.setApiKey('deepseek', 'sk-new')
  expect(read(CONFIG)).toHaveProperty('models.providers', { deepseek: { ...entry, models: [] } })
  expect(read(MODELS)).toMatchObject({ providers: { deepseek: { ...entry, apiKey: 'sk-new' } } })
})

test('a change of an Ollama server that somebody has configured reaches its entry', async () => {
  const ollama = { baseUrl: 'http://box.test:11434/v1', api: 'openai-completions', models: [] }
  write(CONFIG, { models: { providers: { ollama } } })
  expect(await listedIds()).toEqual(['ollama'])
  const baseUrl = 'http://new.test:11434/v1'
  await providers.updateAccount('ollama', { baseUrl })
  expect(read(CONFIG)).toHaveProperty('models.providers', { ollama: { ...ollama, baseUrl } })
})

test('an agent that comes back gets no key beside a former address', async () => {
  const byHand = { baseUrl: 'https://company.test/v1', apiKey: 'sk-by-hand' }
  const listAgents = (...list: object[]) =>
    write(CONFIG, {
      models: { providers: { openai: byHand } },
      ...(read(CONFIG) as object),
      agents: { list },
    })
  write(CONFIG, {})
  listAgents({ id: 'main' }, { id: 'sales', model: 'openai/large' })
  await listedIds()
  await syncAllProviderAuthToRuntime()
  const sales = (path: string) => readFileSync(join(home, path.replace('main', 'sales')), 'utf8')
  expect(sales(MODELS)).toContain('company.test')
  listAgents({ id: 'main' })
  await providers.createAccount({ ...openai, id: 'new' }, 'sk-new')
  listAgents({ id: 'main' }, { id: 'sales' })
  await syncAllProviderAuthToRuntime()
  expect(sales(PROFILES)).toContain('sk-new')
  expect(sales(MODELS)).not.toContain('company.test')
})

test('a default account takes the default model with it, and the user chooses the next', async () => {
  await providers.createAccount({ ...openai, id: 'a' }, 'sk-a')
  await providers.createAccount({ ...openai, id: 'b' }, 'sk-b')
  await providers.setDefaultAccount('b')
  const model = { primary: 'openai/gpt-5.4', fallbacks: ['groq/small'] }
  write(CONFIG, { ...(read(CONFIG) as object), agents: { defaults: { model } } })
  await providers.setDefaultAccount('a')
  await providers.deleteAccount('a')
  expect(read(CONFIG)).toHaveProperty('agents.defaults.model', {})
  expect(await providers.listAccounts()).toMatchObject([{ id: 'b', isDefault: false }])
  await providers.setDefaultAccount('b')
  expect(read(CONFIG)).toHaveProperty('agents.defaults.model', model)
})

test('after the runtime’s folder was removed a new account is used, and the others return at the next launch', async () => {
  const custom = { id: 'custom-1a2b3c4d', vendorId: 'custom', baseUrl: 'https://llm.test/v1', model: 'small' }
  await providers.createAccount({ ...openai, id: 'old' }, 'sk-old')
  await providers.createAccount(custom, 'sk-own')
  await providers.setDefaultAccount(custom.id)
  rmSync(join(home, '.openclaw'), { recursive: true })
  expect(await listedIds()).toEqual([])

  await providers.createAccount({ ...openai, id: 'new' }, 'sk-new')
  expect(read(PROFILES)).toMatchObject({ profiles: { 'openai:default': { key: 'sk-new' } } })
  expect(await providers.listAccounts()).toMatchObject([{ id: 'old' }, { id: 'new', isDefault: true }])
  await syncAllProviderAuthToRuntime()
  expect(read(CONFIG)).toMatchObject({
    models: { providers: { [custom.id]: { baseUrl: custom.baseUrl, models: [{ id: 'small' }] } } },
    agents: { defaults: { model: { primary: 'openai/gpt-5.4' } } },
  })
  expect(read(MODELS)).toMatchObject({ providers: { [custom.id]: { apiKey: 'sk-own' } } })
  expect(read(PROFILES)).toMatchObject({ profiles: { 'openai:default': { key: 'sk-new' } } })
})

test('a provider that somebody has taken out of the configuration doesn’t come back without its key', async () => {
  const byHand = { baseUrl: 'https://company.test/v1', api: 'openai-completions', apiKey: 'sk-by-hand' }
  const agents = { defaults: { model: 'company/large' } }
  write(CONFIG, { models: { providers: { company: byHand, groq: byHand } }, agents })
  expect(await listedIds()).toEqual(['company', 'groq'])
  const config = { models: { providers: { groq: byHand } } }
  write(CONFIG, config)
  await syncAllProviderAuthToRuntime()
  expect(read(CONFIG)).toEqual(config)
})

const models = { providers: { groq: { baseUrl: 'https://groq.test/v1' } } }
const agents = { defaults: { model: { primary: 'ark/doubao' } } }
test.each<[string, object, boolean]>([
  ['returns when openclaw.json begins anew', {}, true],
  ['returns when the default model needs it', { models, agents }, true],
  ['stays away, as does its default model, when somebody has taken it out', { models }, false],
])('a default provider with an address of its own %s', async (_, config, returns) => {
  await providers.createAccount({ id: 'ark', vendorId: 'ark', model: 'doubao' }, 'sk-ark')
  await providers.setDefaultAccount('ark')
  const former = read(CONFIG) as { models: object }
  write(CONFIG, config)
  // What the first launch writes must not make the second one change its mind.
  for (let launches = 0; launches < 2; launches++) await syncAllProviderAuthToRuntime()
  expect(read(CONFIG)).toMatchObject(returns ? { models: former.models, agents } : config)
  expect(JSON.stringify(read(CONFIG)).includes('ark')).toBe(returns)
})

test('a provider whose entry got lost has it again when its account becomes the default', async () => {
  await providers.createAccount({ id: 'ark', vendorId: 'ark', model: 'doubao' }, 'sk-ark')
  const former = read(CONFIG) as { models: object }
  write(CONFIG, { models })
  await providers.setDefaultAccount('ark')
  expect(read(CONFIG)).toMatchObject({ models: former.models, agents })
})

test.each([
  [
    'another account is saved first',
    () => providers.createAccount({ id: 'm', vendorId: 'minimax-portal' }, 'sk-m'),
  ],
  ['another account becomes the default first', () => providers.setDefaultAccount('s')],
  [
    'the secure storage is locked',
    async () => {
      vi.stubEnv('KELVANE_NO_KEYCHAIN', '1')
      await syncAllProviderAuthToRuntime()
      expect(read(CONFIG)).toMatchObject({ agents, models: { providers: { ark: {} } } })
      vi.stubEnv('KELVANE_NO_KEYCHAIN', '')
    },
  ],
])('what got lost with the runtime’s files returns though %s', async (_, happens) => {
  const custom = { id: 'custom-1a2b3c4d', vendorId: 'custom', baseUrl: 'https://llm.test/v1' }
  const account = { id: 'ark', vendorId: 'ark', model: 'doubao', fallbackAccountIds: ['s'] }
  await providers.createAccount({ id: 's', vendorId: 'siliconflow', model: 'qwen' }, 'sk-s')
  await providers.createAccount(custom, 'sk-own')
  await providers.createAccount(account, 'sk-ark')
  await providers.setDefaultAccount('ark')
  const former = [read(CONFIG), read(MODELS)]
  for (const path of [CONFIG, MODELS]) rmSync(join(home, path))
  await happens()
  await syncAllProviderAuthToRuntime()
  await providers.setDefaultAccount('ark')
  expect([read(CONFIG), read(MODELS)]).toMatchObject(former)
})

test('a default model that somebody writes where the former one got lost stays', async () => {
  await providers.createAccount({ id: 's', vendorId: 'siliconflow', model: 'qwen' }, 'sk-s')
  await providers.createAccount({ id: 'ark', vendorId: 'ark', model: 'doubao' }, 'sk-ark')
  await providers.setDefaultAccount('ark')
  const byHand = { primary: 'siliconflow/own', fallbacks: ['groq/small'] }
  const restored = { ...(read(CONFIG) as object), agents: { defaults: { model: byHand } } }
  rmSync(join(home, CONFIG))
  await providers.updateAccount('s', { label: 'Renamed' })
  write(CONFIG, restored)
  await syncAllProviderAuthToRuntime()
  expect(read(CONFIG)).toMatchObject(restored)
})

test('a model that somebody has taken out of a list stays away while there is no default model', async () => {
  await providers.createAccount({ id: 'ark', vendorId: 'ark', fallbackModels: ['doubao'] }, 'sk-ark')
  await providers.setDefaultAccount('ark')
  const text = readFileSync(join(home, CONFIG), 'utf8')
  writeFileSync(join(home, CONFIG), text.replaceAll('doubao', 'own'))
  await syncAllProviderAuthToRuntime()
  expect(readFileSync(join(home, CONFIG), 'utf8')).toBe(text.replaceAll('doubao', 'own'))
})

test('a damaged registry of an agent has the keys again that the runtime takes only from there', async () => {
  await providers.createAccount({ id: 'own', vendorId: 'custom', baseUrl: 'https://llm.test/v1' }, 'sk-own')
  const saveAnother = () => providers.createAccount({ id: 'm', vendorId: 'minimax-portal' }, 'sk-m')
  for (const happens of [() => undefined, saveAnother]) {
    const former = read(MODELS)
    writeFileSync(join(home, MODELS), '{"providers":')
    await happens()
    await syncAllProviderAuthToRuntime()
    expect(read(MODELS)).toMatchObject(former as object)
  }
  const byHand = { providers: {} }
  write(MODELS, byHand)
  await syncAllProviderAuthToRuntime()
  expect(read(MODELS)).toEqual(byHand)
})

test('an account that was found in openclaw.json follows to the address that somebody writes there', async () => {
  const entryAt = (baseUrl: string) => ({
    models: { providers: { openai: { baseUrl, apiKey: 'sk-by-hand' } } },
  })
  write(CONFIG, entryAt('https://old.test/v1'))
  expect(await providers.listAccounts()).toMatchObject([{ baseUrl: 'https://old.test/v1' }])
  write(CONFIG, entryAt('https://new.test/v1'))
  expect(await providers.listAccounts()).toMatchObject([{ baseUrl: 'https://new.test/v1' }])
  write(CONFIG, entryAt('https://newest.test/v1'))
  await providers.updateAccount('openai', {}, 'sk-typed')
  expect(read(CONFIG)).toMatchObject({
    models: { providers: { openai: { baseUrl: 'https://newest.test/v1' } } },
  })
  await providers.setDefaultAccount('openai')
  await providers.createAccount({ ...openai, id: 'o' }, 'sk-official')
  const official = 'https://api.openai.com/v1'
  write(CONFIG, entryAt(official))
  expect(await providers.listAccounts()).toMatchObject([{ id: 'openai', baseUrl: official }, { id: 'o' }])
})

test('accounts that share a variable don’t change places when one is renamed', async () => {
  for (const [createdAt, id] of ['custom-aaaaaaaa', 'custom-bbbbbbbb'].entries()) {
    const account = { id, vendorId: 'custom', baseUrl: 'https://llm.test/v1', createdAt: `${createdAt}` }
    await providers.createAccount(account, `key of ${id}`)
  }
  await providers.updateAccount('custom-aaaaaaaa', { label: 'Renamed' })
  const { providerEnv } = await loadProviderEnv()
  expect(providerEnv).toEqual({ CUSTOM_API_KEY: 'key of custom-bbbbbbbb' })
})

test('an own endpoint is written at its base, and a deleted key is gone everywhere', async () => {
  const id = 'custom-1a2b3c4d'
  const baseUrl = 'https://llm.test/v1/chat/completions/'
  await providers.createAccount({ id, vendorId: 'custom', baseUrl, model: 'small' }, 'sk-own')
  await providers.setDefaultAccount(id)
  expect(read(CONFIG)).toMatchObject({
    models: { providers: { [id]: { baseUrl: 'https://llm.test/v1', models: [{ id: 'small' }] } } },
    agents: { defaults: { model: { primary: `${id}/small` } } },
  })
  expect(read(MODELS)).toMatchObject({ providers: { [id]: { apiKey: 'sk-own', models: [{ id: 'small' }] } } })
  // The runtime key holds only two letters of the id's random part.
  const twin = { id: 'custom-1a2b-3c4d', vendorId: 'custom' }
  await expect(providers.createAccount({ ...twin, id: 'x', metadata: { runtimeKey: id } })).rejects.toThrow(
    id,
  )

  await providers.updateAccount(id, { model: 'large' }, ' ')
  // The gateway's environment holds the key until the gateway is launched again.
  expect(gateway.debouncedRestart).toHaveBeenCalled()
  const files = [PROFILES, MODELS, CONFIG].map(path => JSON.stringify(read(path))).join()
  expect(files).not.toContain('sk-own')
  expect(files).toContain(`${id}/large`)
})

test('a runtime that was set up before stays as it is when its providers are taken over', async () => {
  const config = {
    models: {
      providers: {
        deepseek: {
          baseUrl: 'https://api.deepseek.com',
          api: 'anthropic-messages',
          apiKey: 'sk-literal',
          authHeader: true,
          headers: { 'X-Team': 'a' },
          models: [{ id: 'chat', name: 'Chat', contextWindow: 5 }],
        },
        'qwen-portal': {},
      },
    },
    agents: { defaults: { model: { primary: 'deepseek/chat', fallbacks: ['anthropic/claude'], note: 1 } } },
    commands: { restart: true },
    gateway: { mode: 'remote' },
  }
  write(CONFIG, config)
  write(PROFILES, {
    version: 1,
    profiles: { mine: { type: 'api_key', provider: 'anthropic', key: 'sk-ant' } },
  })
  expect(await providers.listAccounts()).toMatchObject([
    { id: 'deepseek', vendorId: 'custom', model: 'deepseek/chat', hasKey: true },
    { id: 'anthropic', vendorId: 'anthropic', hasKey: true },
  ])
  for (const id of await listedIds()) await providers.updateAccount(id, { label: 'Renamed' })
  await providers.setDefaultAccount('deepseek')
  expect(read(CONFIG)).toEqual(config)
  expect(await listedIds()).toEqual(['deepseek', 'anthropic'])
})

test('tokens that the runtime has renewed stay, until the user signs in again', async () => {
  const tokens = {
    type: 'oauth',
    accessToken: 'a1',
    refreshToken: 'r1',
    expiresAt: 1000,
    subject: 'me',
  } as const
  const account = { ...openai, id: 'openai', authMode: 'oauth_browser' }
  await providers.createAccount(account, tokens)
  await providers.setDefaultAccount('openai')
  expect(read(CONFIG)).toMatchObject({ agents: { defaults: { model: { primary: 'openai-codex/gpt-5.4' } } } })
  expect(read(CONFIG)).not.toHaveProperty('models.providers.openai-codex')

  const access = (value: string) => ({ profiles: { 'openai-codex:default': { access: value } } })
  const renewed = { type: 'oauth', provider: 'openai-codex', access: 'a2', refresh: 'r2', expires: 2000 }
  write(PROFILES, { version: 1, profiles: { 'openai-codex:default': renewed } })
  await providers.updateAccount('openai', { label: 'Mine' })
  await syncAllProviderAuthToRuntime()
  expect(read(PROFILES)).toMatchObject(access('a2'))
  await providers.createAccount(account, { ...tokens, accessToken: 'a3', expiresAt: 1500 })
  expect(read(PROFILES)).toMatchObject(access('a3'))

  await providers.createAccount({ ...openai, id: 'by-key' }, 'sk-1')
  expect(read(PROFILES)).toMatchObject({ profiles: { 'openai:default': { key: 'sk-1' } } })
  await providers.deleteAccount('by-key')
  expect(read(PROFILES)).toMatchObject(access('a3'))
  expect(read(PROFILES)).not.toHaveProperty(['profiles', 'openai:default'])
  expect(await listedIds()).toEqual(['openai'])
})

test('a signed-in MiniMax account keeps its way to the runtime when it is renamed', async () => {
  await providers.createAccount({ id: 'm', vendorId: 'minimax-portal-cn', baseUrl: 'https://mini.test/v1' })
  await providers.updateAccount('m', { label: 'Renamed' })
  const entry = { baseUrl: 'https://mini.test/anthropic', apiKey: 'minimax-oauth', authHeader: true }
  expect(read(CONFIG)).toMatchObject({ models: { providers: { 'minimax-portal': entry } } })
  expect(read(MODELS)).toMatchObject({ providers: { 'minimax-portal': entry } })
  await providers.updateAccount('m', {}, 'sk-mini')
  expect(read(CONFIG)).not.toHaveProperty('models.providers.minimax-portal.authHeader')
  expect(read(MODELS)).toMatchObject({ providers: { 'minimax-portal': { apiKey: 'sk-mini' } } })
})

test('without the system’s secure storage nothing is stored, and the failure is told', async () => {
  await providers.createAccount({ ...openai, id: 'old' }, 'sk-old')
  vi.stubEnv('KELVANE_NO_KEYCHAIN', '1')
  await expect(providers.createAccount({ ...openai, id: 'new' }, 'sk-new')).rejects.toThrow(
    'Failed to store API key',
  )
  await expect(providers.updateAccount('old', { label: 'New' }, 'sk-new')).rejects.toThrow(
    'Failed to store API key',
  )
  // The agents' files would give a deleted key back as soon as there is a storage again.
  await expect(providers.updateAccount('old', {}, '')).rejects.toThrow('secure storage')
  vi.stubEnv('KELVANE_NO_KEYCHAIN', '')
  expect(await providers.listAccounts()).toMatchObject([{ id: 'old', label: 'OpenAI', hasKey: true }])
  expect(readFileSync(join(home, PROFILES), 'utf8')).toContain('sk-old')
})

test('an address that is changed while the secure storage is locked costs the agents no key', async () => {
  const own = 'custom-1a2b3c4d'
  const baseUrl = 'https://new.test/anthropic'
  await providers.createAccount({ id: own, vendorId: 'custom', baseUrl: 'https://old.test/v1' }, 'sk-own')
  await providers.createAccount({ id: 'm', vendorId: 'minimax-portal' }, 'sk-mini')
  vi.stubEnv('KELVANE_NO_KEYCHAIN', '1')
  for (const id of [own, 'm']) await providers.updateAccount(id, { baseUrl })
  vi.stubEnv('KELVANE_NO_KEYCHAIN', '')
  await syncAllProviderAuthToRuntime()
  expect(read(MODELS)).toMatchObject({
    providers: { [own]: { baseUrl, apiKey: 'sk-own' }, 'minimax-portal': { baseUrl, apiKey: 'sk-mini' } },
  })
  expect(read(CONFIG)).toMatchObject({
    models: { providers: { 'minimax-portal': { apiKey: 'MINIMAX_API_KEY' } } },
  })
})

test('a key counts as stored while the secure storage is locked, the tokens of a sign-in don’t', async () => {
  await providers.createAccount(
    { id: 'ollama-1a2b3c4d', vendorId: 'ollama', authMode: 'local' },
    'ollama-local',
  )
  await providers.createAccount({ ...openai, id: 'o' }, 'sk-0123456789abc')
  await providers.createAccount({ id: 'g', vendorId: 'google', authMode: 'oauth_browser' }, tokens)
  const listed = () => providers.listAccounts()
  const [ollama, key, signIn] = await listed()
  vi.stubEnv('KELVANE_NO_KEYCHAIN', '1')
  expect(await listed()).toEqual([{ ...ollama, keyMasked: null }, { ...key, keyMasked: null }, signIn])
  expect(['o', 'g', 'nobody'].map(providers.hasApiKey)).toEqual([true, false, false])
})

test('a custom account whose entry got lost keeps its key when it becomes the default with a locked storage', async () => {
  const own = 'custom-1a2b3c4d'
  await providers.createAccount(
    { id: own, vendorId: 'custom', baseUrl: 'https://llm.test/v1', model: 'm' },
    'sk-own',
  )
  const former = [read(CONFIG), read(PROFILES), read(MODELS)]
  write(CONFIG, { models })
  vi.stubEnv('KELVANE_NO_KEYCHAIN', '1')
  await providers.setDefaultAccount(own)
  expect([read(CONFIG), read(PROFILES), read(MODELS)]).toMatchObject(former)
})

test('MiniMax keeps its key when another model is chosen while the secure storage is locked', async () => {
  await providers.createAccount({ id: 'm', vendorId: 'minimax-portal' }, 'sk-mini')
  vi.stubEnv('KELVANE_NO_KEYCHAIN', '1')
  await providers.updateAccount('m', { model: 'large' })
  expect(read(MODELS)).toMatchObject({ providers: { 'minimax-portal': { apiKey: 'sk-mini' } } })
  vi.stubEnv('KELVANE_NO_KEYCHAIN', '')
  await syncAllProviderAuthToRuntime()
  expect(read(CONFIG)).not.toHaveProperty('models.providers.minimax-portal.authHeader')
})

test('what somebody writes by hand while the secure storage is locked outlives every launch', async () => {
  for (const id of ['a', 'b']) await providers.createAccount({ ...openai, id }, `sk-${id}`)
  vi.stubEnv('KELVANE_NO_KEYCHAIN', '1')
  await providers.deleteAccount('b')
  const config = {
    models: { providers: { openai: { baseUrl: 'https://company.test/v1', apiKey: 'sk-by-hand' } } },
  }
  const profiles = { 'openai:default': { type: 'api_key', provider: 'openai', key: 'sk-by-hand' } }
  write(CONFIG, config)
  write(PROFILES, { profiles })
  for (const locked of ['1', '']) {
    vi.stubEnv('KELVANE_NO_KEYCHAIN', locked)
    await syncAllProviderAuthToRuntime()
    expect([read(CONFIG), read(PROFILES)]).toEqual([config, { profiles }])
  }
})

test('saved keys replace those written by hand also at a launch with a locked storage', async () => {
  const apiKey = 'sk-by-hand'
  const deepseek = { baseUrl: 'https://api.deepseek.com', api: 'openai-completions', apiKey }
  write(CONFIG, { models: { providers: { openai: { apiKey }, anthropic: { apiKey }, deepseek } } })
  const ids = await listedIds()
  chmodSync(join(home, CONFIG), 0o400)
  for (const id of ids) await expect(providers.updateAccount(id, {}, 'sk-2')).rejects.toThrow('read-only')
  chmodSync(join(home, CONFIG), 0o600)
  vi.stubEnv('KELVANE_NO_KEYCHAIN', '1')
  await syncAllProviderAuthToRuntime()
  expect(read(CONFIG)).toMatchObject({ models: { providers: { openai: { apiKey: 'OPENAI_API_KEY' } } } })
  expect(readFileSync(join(home, CONFIG), 'utf8')).not.toContain(apiKey)
})

test('a change that the runtime’s files refuse is told, and made up for by asking again', async () => {
  mkdirSync(join(home, CONFIG), { recursive: true })
  const account = { ...openai, id: 'o', label: 'Mine' }
  await expect(providers.createAccount(account, 'sk-1')).rejects.toThrow(RuntimeSyncError)
  // The runtime's other files have the key all the same.
  expect(readFileSync(join(home, PROFILES), 'utf8')).toContain('sk-1')
  rmSync(join(home, CONFIG), { recursive: true })
  expect(await providers.updateAccount('o', { label: 'Mine' })).not.toHaveProperty('noChange')
  expect(read(CONFIG)).toMatchObject({ models: { providers: { openai: { apiKey: 'OPENAI_API_KEY' } } } })
  expect(await providers.updateAccount('o', { label: 'Mine' })).toMatchObject({ noChange: true })
})

test.each<[string, () => Promise<unknown>]>([
  ['a launch', syncAllProviderAuthToRuntime],
  ['a key that is saved again', () => providers.updateAccount('a', {}, 'sk-a')],
])('after %s an agent whose credentials were no valid JSON has all of them', async (_, mend) => {
  await providers.createAccount({ ...openai, id: 'a' }, 'sk-a')
  await providers.createAccount({ id: 'b', vendorId: 'anthropic' }, 'sk-b')
  const former = read(PROFILES)
  writeFileSync(join(home, PROFILES), '{"profiles":')
  expect(await listedIds()).toEqual(['a', 'b'])
  await mend()
  expect(read(PROFILES)).toEqual(former)
  const [copy = ''] = readdirSync(dirname(join(home, PROFILES))).filter(name => name.includes('unreadable'))
  expect(readFileSync(join(home, dirname(PROFILES), copy), 'utf8')).toBe('{"profiles":')
})

test('a key that is saved again reaches an agent that has been given another one', async () => {
  await providers.createAccount({ ...openai, id: 'a' }, 'sk-a')
  const former = read(PROFILES)
  write(PROFILES, { profiles: { 'openai:default': { type: 'api_key', provider: 'openai', key: 'sk-own' } } })
  await syncAllProviderAuthToRuntime()
  expect(read(PROFILES)).not.toEqual(former)
  await providers.updateAccount('a', {}, 'sk-a')
  expect(read(PROFILES)).toEqual(former)
})

test('a key that is saved again for an account that has given way replaces one written by hand', async () => {
  await providers.createAccount({ ...openai, id: 'a' }, 'sk-a')
  const former = read(CONFIG)
  write(CONFIG, { models: { providers: { openai: { apiKey: 'sk-by-hand' } } } })
  await providers.createAccount({ ...openai, id: 'b' }, 'sk-b')
  await providers.updateAccount('a', {}, 'sk-a')
  expect(read(CONFIG)).toMatchObject(former as object)
})

test.each([[null], [[]]])(
  'providers that are written as a list are kept; once there is %j, accounts take their place',
  async corrected => {
    const models = { providers: [{ id: 'own' }] }
    write(CONFIG, { models })
    const complaint = '"models.providers" in openclaw.json holds something else than an object'
    await expect(providers.createAccount({ ...openai, id: 'o' }, 'sk-1')).rejects.toThrow(complaint)
    await syncAllProviderAuthToRuntime()
    expect(read(CONFIG)).toEqual({ models })
    write(CONFIG, { models: { providers: corrected } })
    await syncAllProviderAuthToRuntime()
    expect(read(CONFIG)).toMatchObject({ models: { providers: { openai: { apiKey: 'OPENAI_API_KEY' } } } })
  },
)

test('agents that are written as a list are kept when an account becomes the default', async () => {
  const agents = [{ id: 'own' }]
  write(CONFIG, { agents })
  await providers.createAccount({ ...openai, id: 'o' }, 'sk-1')
  await expect(providers.setDefaultAccount('o')).rejects.toThrow('"agents" in openclaw.json holds')
  expect(read(CONFIG)).toMatchObject({ agents })
})

test('a provider isn’t said to be gone from a configuration that can’t be read, nor does another take its place', async () => {
  await providers.createAccount({ ...openai, id: 'o' }, 'sk-1')
  const text = readFileSync(join(home, CONFIG), 'utf8')
  writeFileSync(join(home, CONFIG), text.slice(1))
  await expect(providers.createAccount({ ...openai, id: 'p' }, 'sk-2')).rejects.toThrow('holds no valid JSON')
  expect(providers.getAccount('p')).toBeNull()
  expect(read(PROFILES)).toMatchObject({ profiles: { 'openai:default': { key: 'sk-1' } } })
  await expect(providers.deleteAccount('o')).rejects.toThrow(RuntimeSyncError)
  writeFileSync(join(home, CONFIG), text)
  expect(await providers.listAccounts()).toEqual([])
  await providers.deleteAccount('o')
  expect(read(CONFIG)).not.toHaveProperty('models.providers.openai')
})

test('a store of an earlier version is taken over', async () => {
  mkdirSync(dirname(storePath()), { recursive: true })
  const former = { id: 'p', name: 'Mine', type: 'google', fallbackProviderIds: ['q'] }
  const mini = { id: 'm', name: 'Mini', type: 'minimax-portal' }
  const apiKeys = { p: 'sk-old', m: 'sk-mini' }
  const stored = { providers: { p: former, m: mini }, apiKeys, defaultProvider: 'p' }
  writeFileSync(storePath(), JSON.stringify(stored))
  const account = { label: 'Mine', vendorId: 'google', fallbackAccountIds: ['q'], isDefault: true }
  expect(providers.getAccount('p')).toMatchObject(account)
  expect(providers.getApiKey('p')).toBe('sk-old')
  // MiniMax's users sign in as a rule, but this one has a key.
  await providers.setApiKey('m', '')
  expect(providers.getApiKey('m')).toBeNull()
})

test('a key that was deleted right before an update leaves every file of the agents', async () => {
  const baseUrl = 'http://127.0.0.1:9/v1'
  await providers.createAccount({ id: 'own', vendorId: 'custom', label: 'Own', baseUrl }, 'sk-own')
  const models = read(MODELS) as object
  await providers.deleteAccount('own')
  // The earlier version ended before it had written the agents' files, and told in one list which ones.
  write(MODELS, models)
  const stored = JSON.parse(readFileSync(storePath(), 'utf8')) as object
  const runtimeKeys = { 'custom-own': { holder: 'own', staleAgents: ['main'], entry: 'changed' } }
  writeFileSync(storePath(), JSON.stringify({ ...stored, runtimeKeys }))
  await syncAllProviderAuthToRuntime()
  expect(JSON.stringify(read(MODELS))).not.toContain('sk-own')
})

test('stored records of an odd kind are passed over and kept', async () => {
  const odd = {
    a: 5,
    b: null,
    c: { id: 7 },
    d: { id: 'd', vendorId: 'google', label: 1, headers: [], model: {} },
  }
  mkdirSync(dirname(storePath()), { recursive: true })
  writeFileSync(
    storePath(),
    JSON.stringify({
      schemaVersion: 2,
      providerAccounts: odd,
      providerSecrets: { d: 'no cipher', e: { type: 'api_key', apiKey: 4 } },
      apiKeys: { e: 'sk-plain' },
      defaultProviderAccountId: {},
    }),
  )
  expect(await providers.listAccounts()).toMatchObject([{ id: 'd', label: 'Google', hasKey: false }])
  await providers.createAccount({ ...openai, id: 'e' }, 'sk-e')
  expect(await listedIds()).toEqual(['d', 'e'])
  expect(JSON.parse(readFileSync(storePath(), 'utf8'))).toMatchObject({ providerAccounts: { a: 5, b: null } })
  expect(readFileSync(storePath(), 'utf8')).not.toContain('sk-plain')
})

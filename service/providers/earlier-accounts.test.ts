import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { app, safeStorage } from 'electron'
import { afterAll, beforeEach, describe, expect, test, vi } from 'vitest'
import { findObject, objectAt, type JsonObject } from '../core/json-object'
import { MOONSHOT_BASE_URL } from '../runtime-files/moonshot-search'
import { syncAllProviderAuthToRuntime } from './provider-runtime-sync'
import { createProviderService } from './provider-service'

// The store is opened once, so that all tests have the same home.
const home = mkdtempSync(join(tmpdir(), 'earlier accounts-'))
const CONFIG = join(home, '.openclaw/openclaw.json')
const PROFILES = join(home, '.openclaw/agents/main/agent/auth-profiles.json')
const MODELS = join(home, '.openclaw/agents/main/agent/models.json')
const providers = createProviderService({
  getStatus: () => ({ state: 'running', port: 1 }),
  debouncedReload: () => undefined,
  debouncedRestart: () => undefined,
})

beforeEach(() => {
  for (const name of ['HOME', 'USERPROFILE', 'TERNWICK_REPO_ROOT']) vi.stubEnv(name, home)
  for (const name of ['XDG_CONFIG_HOME', 'APPDATA']) vi.stubEnv(name, join(home, 'config'))
  for (const folder of ['.openclaw', 'config']) rmSync(join(home, folder), { recursive: true, force: true })
  return () => vi.unstubAllEnvs()
})
afterAll(() => rmSync(home, { recursive: true }))

const read = (path: string): unknown => JSON.parse(readFileSync(path, 'utf8'))
function write(path: string, document: object): void {
  mkdirSync(dirname(path), { recursive: true })
  writeFileSync(path, JSON.stringify(document))
}

const entry = { baseUrl: 'https://llm.test', api: 'anthropic-messages', models: [{ id: 'm', name: 'm' }] }
const byHand = { ...entry, apiKey: 'sk-by-hand' }
const company = { ...entry, baseUrl: 'https://company.test' }

/** An account that an earlier version has made for a provider in `openclaw.json`: the provider's name is the id. */
const found = (id: string, vendorId: string) => ({
  id,
  vendorId,
  label: id,
  authMode: vendorId === 'ollama' ? 'local' : 'api_key',
  baseUrl: entry.baseUrl,
  model: `${id}/m`,
  enabled: true,
  isDefault: false,
  createdAt: '2025-03-04T05:06:07.089Z',
  updatedAt: '2025-03-04T05:06:07.089Z',
})

const later = { createdAt: '2025-03-05T05:06:07.089Z', updatedAt: '2025-03-05T05:06:07.089Z' }

function store(accounts: { id: string; baseUrl?: string | undefined }[], others = {}): void {
  const providerAccounts = Object.fromEntries(accounts.map(account => [account.id, account]))
  const path = join(app.getPath('userData'), 'pendrix-providers.json')
  write(path, { schemaVersion: 1, providers: {}, providerAccounts, ...others })
}

test.each([
  ['deepseek', 'custom'],
  ['ollama', 'ollama'],
])(
  '%s, which was found in openclaw.json, has its key, can be the default, and goes',
  async (id, vendorId) => {
    const config = { models: { providers: { [id]: byHand } } }
    write(CONFIG, config)
    store([found(id, vendorId)])
    expect(await providers.listAccounts()).toMatchObject([{ id, hasKey: true }])
    await providers.setDefaultAccount(id)
    expect(read(CONFIG)).toMatchObject({ ...config, agents: { defaults: { model: { primary: `${id}/m` } } } })
    await providers.updateAccount(id, {}, 'sk-new')
    expect(read(CONFIG)).toHaveProperty('models.providers', { [id]: entry })
    expect(read(MODELS)).toHaveProperty('providers', { [id]: { ...entry, apiKey: 'sk-new' } })
    expect(read(PROFILES)).toHaveProperty(['profiles', `${id}:default`, 'key'], 'sk-new')
    await providers.deleteAccount(id)
    expect([read(CONFIG), read(MODELS)]).toMatchObject([{ models: { providers: {} } }, { providers: {} }])
    expect(await providers.listAccounts()).toEqual([])
  },
)

test.each([
  ['now', []],
  ['by an earlier version', [{ ...found('deepseek', 'custom'), model: undefined }]],
])('a provider that was found %s without being in use can be the default', async (_, accounts) => {
  const named = { ...byHand, models: [{ id: 'deepseek/m', name: 'm' }] }
  const models = { providers: { deepseek: named, groq: byHand } }
  write(CONFIG, { models, agents: { defaults: { model: 'groq/m' } } })
  store(accounts)
  await providers.listAccounts()
  await providers.setDefaultAccount('deepseek')
  const model = { primary: 'deepseek/deepseek/m' }
  expect(read(CONFIG)).toMatchObject({ models, agents: { defaults: { model } } })
})

/** The address, key and model that the runtime uses by default. */
function defaultRequest() {
  const config = read(CONFIG) as { agents: { defaults: { model: { primary: string } } } }
  const [provider = '', ...model] = config.agents.defaults.model.primary.split('/')
  const written = findObject(config, 'models', 'providers', provider)
  const known = findObject(read(MODELS), 'providers', provider)
  const profile = findObject(read(PROFILES), 'profiles', `${provider}:default`)
  const key = written?.apiKey ?? known?.apiKey ?? profile?.key
  return { baseUrl: written?.baseUrl, key, model: model.join('/') }
}

describe.each([
  ['nothing', undefined, entry],
  ['the key', 'sk-typed', entry],
  ['the address', undefined, company],
  ['the address and the key', 'sk-typed', company],
])('a found provider of which an earlier version has changed %s', (_, apiKey, { baseUrl }) => {
  test.each<[string, string, string, object]>([
    ['公司网关', 'in use', 'custom', byHand],
    ['公司网关', 'made the default', 'custom', entry],
    ['ollama', 'in use', 'ollama', entry],
    ['ollama', 'made the default', 'ollama', byHand],
  ])('%s, %s, has its own address, key and model', async (id, use, vendorId, written) => {
    const second = `${vendorId}-${id}`
    const model = `${id}/m`
    const isDefault = use === 'made the default'
    const isChanged = baseUrl !== entry.baseUrl || apiKey !== undefined
    const copy = { baseUrl, api: entry.api, models: [{ id: model, name: model }] }
    const entries = { [id]: written, ...((isChanged || isDefault) && { [second]: copy }) }
    const primary = isDefault ? `${second}/${model}` : model
    write(CONFIG, { models: { providers: entries }, agents: { defaults: { model: { primary } } } })
    const keys = { ...(written === entry && { [id]: 'sk-by-hand' }), ...(apiKey && { [second]: apiKey }) }
    const profiles = Object.entries(keys).map(([provider, key]) => [
      `${provider}:default`,
      { type: 'api_key', provider, key },
    ])
    write(PROFILES, { version: 1, profiles: Object.fromEntries(profiles) })
    write(MODELS, { providers: apiKey ? { [second]: { ...copy, apiKey } } : {} })
    store([{ ...found(id, vendorId), baseUrl, ...(isChanged && { updatedAt: later.updatedAt }) }], {
      apiKeys: apiKey ? { [id]: apiKey } : {},
      defaultProviderAccountId: isDefault ? id : null,
    })

    const asFound = { baseUrl: entry.baseUrl, key: 'sk-by-hand', model: 'm' }
    const own = { baseUrl, key: apiKey, model: baseUrl === entry.baseUrl ? 'm' : model }
    const chosen = isChanged ? own : asFound
    await syncAllProviderAuthToRuntime()
    expect(defaultRequest()).toEqual(isDefault ? chosen : asFound)
    await providers.listAccounts()
    await providers.setDefaultAccount(id)
    expect(defaultRequest()).toEqual(chosen)
    expect(read(CONFIG)).toHaveProperty(['models', 'providers', id], written)
    await providers.deleteAccount(id)
    expect([read(CONFIG), read(MODELS)]).toMatchObject([{ models: { providers: {} } }, { providers: {} }])
    expect(read(PROFILES)).toHaveProperty('profiles', {})
  })
})

const typed = { type: 'api_key', provider: 'custom-deepseek', key: 'sk-typed' }
test.each<[string, object, object]>([
  ['in an entry of its own', { deepseek: byHand, 'custom-deepseek': entry }, {}],
  ['only with the agents', { deepseek: byHand }, { 'custom-deepseek:default': typed }],
])('a provider whose key was saved %s goes from everywhere', async (_, entries, profiles) => {
  write(CONFIG, { models: { providers: entries } })
  write(PROFILES, { version: 1, profiles })
  store([found('deepseek', 'custom')], { apiKeys: { deepseek: 'sk-typed' } })
  await syncAllProviderAuthToRuntime()
  expect(await providers.listAccounts()).toMatchObject([{ id: 'deepseek', keyMasked: '********' }])
  expect(read(CONFIG)).toHaveProperty('models.providers', entries)
  await providers.deleteAccount('deepseek')
  expect([read(CONFIG), read(PROFILES)]).toMatchObject([{ models: { providers: {} } }, { profiles: {} }])
  expect(await providers.listAccounts()).toEqual([])
})

test.each([
  ['deepseek', 'custom'],
  ['ollama', 'ollama'],
])(
  '%s, which an earlier version had made the default without its key, works after the first launch',
  async (id, vendorId) => {
    const copy = `${vendorId}-${id}`
    const model = { primary: `${copy}/${id}/m`, fallbacks: [] }
    write(CONFIG, { models: { providers: { [id]: byHand, [copy]: entry } }, agents: { defaults: { model } } })
    store([found(id, vendorId)], { defaultProviderAccountId: id })
    await syncAllProviderAuthToRuntime()
    expect(read(CONFIG)).toHaveProperty('agents.defaults.model.primary', `${id}/m`)
    expect(await providers.listAccounts()).toMatchObject([{ id, hasKey: true, isDefault: true }])
    await providers.deleteAccount(id)
    expect(read(CONFIG)).toHaveProperty('models.providers', {})
  },
)

const withKey = { 'deepseek:default': { ...typed, provider: 'deepseek' } }
const { baseUrl: address } = entry
test.each<[string, object, string | undefined]>([
  ['without an entry', {}, undefined],
  ['without an entry, but with an address', {}, address],
  ['beside its entry', { deepseek: entry }, address],
  ['beside its entry and a copy of it', { deepseek: entry, 'custom-deepseek': entry }, address],
])('a provider whose key was found with the agents, %s, has it still', async (_, entries, baseUrl) => {
  write(CONFIG, { models: { providers: entries }, agents: { defaults: { model: 'groq/m' } } })
  write(PROFILES, { version: 1, profiles: withKey })
  store([{ ...found('deepseek', 'custom'), baseUrl }])
  expect(await providers.listAccounts()).toMatchObject([{ id: 'deepseek', keyMasked: '********', baseUrl }])
  await providers.setDefaultAccount('deepseek')
  expect(read(CONFIG)).toHaveProperty('agents.defaults.model.primary', 'deepseek/m')
  expect(read(PROFILES)).toHaveProperty('profiles', withKey)
})

test.each<[string, object]>([
  ['its entry got lost', {}],
  ['another account had the same runtime key', { 'custom-deepseek': company }],
])('a key that was saved for one address reaches no other one though %s', async (_, own) => {
  write(CONFIG, { models: { providers: { deepseek: byHand, 'deepseek-local': entry, ...own } } })
  write(PROFILES, { version: 1, profiles: { 'custom-deepseek:default': typed } })
  const accounts = [{ ...found('deepseek', 'custom'), ...company }, found('deepseek-local', 'custom')]
  store(accounts, { apiKeys: { deepseek: 'sk-typed' }, defaultProviderAccountId: 'deepseek-local' })
  await syncAllProviderAuthToRuntime()
  expect(await providers.listAccounts()).toMatchObject([
    { id: 'deepseek', baseUrl: company.baseUrl, hasKey: true },
    { id: 'deepseek-local', baseUrl: entry.baseUrl, hasKey: false },
  ])
  const { baseUrl } = company
  expect(read(MODELS)).toMatchObject({ providers: { 'custom-deepseek': { baseUrl, apiKey: 'sk-typed' } } })
})

test('a found key stays with the address that somebody has written beside it', async () => {
  const model = 'deepseek/other'
  write(CONFIG, { models: { providers: { deepseek: company } }, agents: { list: [{ id: 'main', model }] } })
  write(PROFILES, { version: 1, profiles: withKey })
  store([found('deepseek', 'custom')])
  await syncAllProviderAuthToRuntime()
  const { baseUrl } = company
  expect(read(MODELS)).toMatchObject({ providers: { deepseek: { baseUrl, apiKey: 'sk-typed' } } })
})

test.each([
  ['not the default', null, 'groq/m', false],
  ['the default', 'ollama-ollama1a', 'custom-ollamaol/ollama-ollama1a/m', true],
  ['called the default, but not used', 'ollama-ollama1a', 'groq/m', false],
])(
  'the copy of an Ollama account goes that was %s',
  async (_, defaultProviderAccountId, model, isDefault) => {
    const id = 'ollama-1a2b3c4d-5e6f-4a7b-8c9d-0e1f2a3b4c5d'
    const key = 'ollama-ollama1a'
    write(CONFIG, { models: { providers: { [key]: entry } }, agents: { defaults: { model } } })
    const accounts = [
      { ...found(id, 'ollama'), model: 'm' },
      { ...found(key, 'custom'), ...later },
    ]
    store(accounts, { apiKeys: { [id]: 'ollama-local' }, defaultProviderAccountId })
    expect(await providers.listAccounts()).toMatchObject([{ id, hasKey: true, isDefault, model: 'm' }])
    await providers.updateAccount(id, { baseUrl: company.baseUrl })
    expect(read(CONFIG)).toMatchObject({
      models: { providers: { [key]: { baseUrl: company.baseUrl } } },
      agents: { defaults: { model: isDefault ? { primary: `${key}/m` } : model } },
    })
    await providers.deleteAccount(id)
    expect(read(CONFIG)).toHaveProperty('models.providers', {})
  },
)

test('an account goes on with the model and the fallbacks of its copy, and among those of others', async () => {
  const id = 'ollama-1a2b3c4d-5e6f-4a7b-8c9d-0e1f2a3b4c5d'
  const key = 'ollama-ollama1a'
  const fallbacks = ['groq/small', 'moonshot/kimi']
  const model = { primary: `custom-ollamaol/${key}/large`, fallbacks }
  write(CONFIG, { models: { providers: { [key]: entry } }, agents: { defaults: { model } } })
  const copy = { ...found(key, 'custom'), ...later, model: `${key}/large`, fallbackModels: [] }
  const accounts = [
    { ...found(id, 'ollama'), model: 'm', fallbackModels: ['small'], fallbackAccountIds: [key] },
    { ...copy, fallbackAccountIds: [id, 'moonshot'] },
    { id: 'moonshot', vendorId: 'moonshot', model: 'kimi', fallbackAccountIds: [id, 'other', key] },
  ]
  store(accounts, { apiKeys: { [id]: 'ollama-local' }, defaultProviderAccountId: key })
  await syncAllProviderAuthToRuntime()
  expect(providers.getAccount(id)).toMatchObject({
    model: 'large',
    fallbackModels: ['small'],
    fallbackAccountIds: ['moonshot'],
  })
  expect(providers.getAccount('moonshot')).toMatchObject({ fallbackAccountIds: [id, 'other'] })
  const listed = { models: expect.arrayContaining([{ id: 'large', name: 'large' }]) as unknown }
  expect(read(CONFIG)).toMatchObject({
    models: { providers: { [key]: listed } },
    agents: {
      defaults: {
        model: { primary: `${key}/large`, fallbacks: ['groq/small', `${key}/small`, 'moonshot/kimi'] },
      },
    },
  })
})

test.each([
  ['was made for it', {}, later],
  ['has outlived a former one', later, {}],
])('a copy that %s leaves a MiniMax account its sign-in', async (_, ofAccount, ofCopy) => {
  const key = 'minimax-portal'
  const id = `${key}-cn-1a2b3c4d`
  const signedIn = { type: 'oauth', provider: key, access: 'a', refresh: 'r', expires: 4102444800000 }
  write(CONFIG, { models: { providers: { [key]: { ...entry, apiKey: 'minimax-oauth' } } } })
  write(PROFILES, { version: 1, profiles: { [`${key}:default`]: signedIn } })
  const accounts = [
    { ...found(id, `${key}-cn`), ...ofAccount },
    { ...found(key, key), ...ofCopy },
  ]
  store(accounts.map(account => ({ ...account, authMode: 'oauth_device' })))
  await syncAllProviderAuthToRuntime()
  expect(await providers.listAccounts()).toMatchObject([{ id }])
  expect(read(PROFILES)).toHaveProperty('profiles', { [`${key}:default`]: signedIn })
  await providers.deleteAccount(id)
  expect(await providers.listAccounts()).toEqual([])
})

test("somebody's MiniMax entry is no copy of the account that takes its place", async () => {
  const key = 'minimax-portal'
  const baseUrl = `${entry.baseUrl}/anthropic`
  const config = { models: { providers: { [key]: { ...byHand, baseUrl } } } }
  write(CONFIG, config)
  await providers.createAccount({ id: 'm', vendorId: `${key}-cn`, baseUrl }, 'sk-typed')
  expect(await providers.listAccounts()).toMatchObject([{ id: key }, { id: 'm' }])
  await providers.deleteAccount('m')
  expect(read(CONFIG)).toMatchObject(config)
})

test('providers whose names begin alike keep their keys apart', async () => {
  write(CONFIG, {
    models: { providers: { deepseek: entry, 'deepseek-local': company, 'custom-deepseek': entry } },
  })
  write(PROFILES, { version: 1, profiles: { 'custom-deepseek:default': typed } })
  const accounts = [found('deepseek', 'custom'), { ...found('deepseek-local', 'custom'), ...company }]
  store(accounts, { apiKeys: { deepseek: 'sk-typed', 'deepseek-local': 'sk-company' } })
  await syncAllProviderAuthToRuntime()
  await providers.setDefaultAccount('deepseek-local')
  expect(defaultRequest()).toEqual({ baseUrl: company.baseUrl, key: 'sk-company', model: 'm' })
  await providers.setDefaultAccount('deepseek')
  expect(defaultRequest()).toEqual({ baseUrl: entry.baseUrl, key: 'sk-typed', model: 'm' })
  await providers.deleteAccount('deepseek')
  await providers.deleteAccount('deepseek-local')
  expect(read(CONFIG)).toHaveProperty('models.providers', {})
})

test.each<[string, () => unknown]>([
  ['becomes the default', () => undefined],
  ['comes back as the default', () => providers.createAccount({ id: 'new', vendorId: 'moonshot' }, 'sk-new')],
])('an account whose entry doesn’t list its model %s, and has it there', async (_, happens) => {
  const moonshot = { baseUrl: MOONSHOT_BASE_URL, api: 'openai-completions', apiKey: 'MOONSHOT_API_KEY' }
  const byHand = [{ id: 'own' }, { id: 'own', contextWindow: 5 }]
  write(CONFIG, { models: { providers: { moonshot: { ...moonshot, models: byHand } } } })
  const account = { ...found('m', 'moonshot'), ...moonshot, model: undefined, fallbackModels: ['kimi-k2.5'] }
  store([account], { apiKeys: { m: 'sk-m' } })
  await happens()
  await providers.setDefaultAccount('m')
  const models = [...byHand, { id: 'kimi-k2.5', contextWindow: 256_000 }]
  expect(read(CONFIG)).toMatchObject({
    models: { providers: { moonshot: { ...moonshot, models } } },
    agents: { defaults: { model: { primary: 'moonshot/kimi-k2.5' } } },
  })
})

describe('two accounts share a place in the runtime’s files', () => {
  const SALES = PROFILES.replace('main', 'sales')
  const FILES = [CONFIG, PROFILES, SALES, MODELS]
  const baseUrlOf = (id: string) => `https://${id}.test/v3`
  const modelsOf = (id: string) => [{ id: `${id}-model`, name: `${id}-model` }]
  const texts = () => FILES.map(path => readFileSync(path, 'utf8'))

  /** An earlier version has left the things of one of them there. The first one is the default. */
  function leave(id: string, withKeys = ['ark', 'second']): void {
    const entry = {
      baseUrl: baseUrlOf(id),
      api: 'openai-completions',
      apiKey: 'ARK_API_KEY',
      models: modelsOf(id),
    }
    const agents = {
      list: [{ id: 'main' }, { id: 'sales' }],
      defaults: { model: { primary: 'ark/ark-model' } },
    }
    write(CONFIG, { models: { providers: { ark: entry } }, agents })
    const profiles = { 'ark:default': { type: 'api_key', provider: 'ark', key: `sk-${id}` } }
    for (const path of [PROFILES, SALES]) write(path, { version: 1, profiles })
    write(MODELS, { providers: { ark: entry } })
    const accounts = ['ark', 'second'].map(one => ({
      id: one,
      vendorId: 'ark',
      baseUrl: baseUrlOf(one),
      model: `${one}-model`,
    }))
    const encrypted = withKeys.map(one => {
      const secret = JSON.stringify({ type: 'api_key', apiKey: `sk-${one}` })
      return [one, safeStorage.encryptString(secret).toString('base64')]
    })
    store(accounts, { providerSecrets: Object.fromEntries(encrypted), defaultProviderAccountId: 'ark' })
  }

  test.each<[string, () => Promise<unknown>]>([
    ['the first launch', syncAllProviderAuthToRuntime],
    ['a change', () => providers.createAccount({ id: 'm', vendorId: 'moonshot' }, 'sk-m')],
    [
      'a start with a locked storage',
      async () => {
        vi.stubEnv('KELVANE_NO_KEYCHAIN', '1')
        await syncAllProviderAuthToRuntime()
        await providers.updateAccount('second', { label: 'Renamed' })
        vi.stubEnv('KELVANE_NO_KEYCHAIN', '')
        await syncAllProviderAuthToRuntime()
      },
    ],
  ])('after %s the default one’s key and address are in use', async (_, happens) => {
    leave('second')
    await providers.listAccounts()
    await happens()
    const [baseUrl, key] = [baseUrlOf('ark'), 'sk-ark']
    for (const path of [PROFILES, SALES]) {
      expect(read(path)).toMatchObject({ profiles: { 'ark:default': { key } } })
    }
    const models = expect.arrayContaining(modelsOf('ark')) as unknown
    expect(read(CONFIG)).toMatchObject({ models: { providers: { ark: { baseUrl, models } } } })
    expect(read(MODELS)).toMatchObject({ providers: { ark: { baseUrl } } })
    expect(providers.getAccount('ark')).toMatchObject({ baseUrl })
    await providers.deleteAccount('second')
    expect(texts().join()).not.toMatch(/sk-second|second\.test/)
  })

  const signedIn = { type: 'oauth', provider: 'ark', access: 'a', refresh: 'r', expires: 1 }
  test.each<[string, string, string[], unknown]>([
    ['a key', SALES, ['profiles', 'ark:default', 'key'], 'sk-by-hand'],
    ['the tokens of a sign-in', SALES, ['profiles', 'ark:default'], signedIn],
    ['an address', CONFIG, ['models', 'providers', 'ark', 'baseUrl'], 'https://by-hand.test'],
    ['a key beside the address', CONFIG, ['models', 'providers', 'ark', 'apiKey'], 'sk-by-hand'],
    ['a key beside an agent’s models', MODELS, ['providers', 'ark', 'apiKey'], 'sk-by-hand'],
  ])('nothing gives way where somebody has written %s', async (_, path, place, value) => {
    leave('second')
    const document = read(path) as JsonObject
    objectAt(document, ...place.slice(0, -1))[place.at(-1) ?? ''] = value
    write(path, document)
    const before = texts()
    for (let launches = 0; launches < 2; launches++) await syncAllProviderAuthToRuntime()
    expect(texts()).toEqual(before)
  })

  test.each([
    ['the default one’s things stand there already', 'ark', ['ark', 'second']],
    ['the other one has no key: it may have signed in', 'second', ['ark']],
    ['the default one has no key, but works with the other’s', 'second', ['second']],
  ])('nothing is written where %s', async (_, id, withKeys) => {
    leave(id, withKeys)
    const before = texts()
    await syncAllProviderAuthToRuntime()
    await providers.listAccounts()
    await syncAllProviderAuthToRuntime()
    expect(texts()).toEqual(before)
  })

  test('nothing gives way while an agent’s file can’t be read', async () => {
    leave('second')
    rmSync(SALES)
    mkdirSync(SALES)
    const before = [CONFIG, PROFILES, MODELS].map(read)
    await syncAllProviderAuthToRuntime()
    expect([CONFIG, PROFILES, MODELS].map(read)).toEqual(before)
  })

  test('the default model is listed again where the other one was saved last at the same address', async () => {
    leave('ark')
    const document = read(CONFIG) as JsonObject
    // Addresses that were built in were written with their final slash.
    const saved = { baseUrl: `${baseUrlOf('ark')}/`, models: modelsOf('second') }
    Object.assign(objectAt(document, 'models', 'providers', 'ark'), saved)
    write(CONFIG, document)
    await syncAllProviderAuthToRuntime()
    const models = [...modelsOf('second'), ...modelsOf('ark')]
    expect(read(CONFIG)).toMatchObject({ models: { providers: { ark: { models } } } })
  })

  test('the other one’s address goes where the default one has none', async () => {
    write(CONFIG, { models: { providers: { anthropic: entry, groq: byHand } } })
    const accounts = [{ id: 'plain' }, { id: 'proxy', baseUrl: entry.baseUrl, apiProtocol: entry.api }]
    store(
      accounts.map(account => ({ ...account, vendorId: 'anthropic' })),
      { apiKeys: { plain: 'sk-plain', proxy: 'sk-proxy' }, defaultProviderAccountId: 'plain' },
    )
    await syncAllProviderAuthToRuntime()
    expect(read(CONFIG)).toHaveProperty('models.providers', { groq: byHand })
    expect(read(PROFILES)).toMatchObject({ profiles: { 'anthropic:default': { key: 'sk-plain' } } })
  })
})

test('two providers that somebody has just written stay, though their accounts share a runtime key', async () => {
  const keys = ['minimax-portal', 'minimax-portal-cn']
  const entries = keys.map(key => [key, { ...entry, baseUrl: `https://${key}.test/anthropic` }])
  const profiles = keys.map(key => [`${key}:default`, { type: 'api_key', provider: key, key: `sk-${key}` }])
  write(CONFIG, { models: { providers: Object.fromEntries(entries) } })
  write(PROFILES, { version: 1, profiles: Object.fromEntries(profiles) })
  const before = [read(CONFIG), read(PROFILES)]
  expect(await providers.listAccounts()).toMatchObject(keys.map(id => ({ id, hasKey: true })))
  await syncAllProviderAuthToRuntime()
  expect([read(CONFIG), read(PROFILES)]).toEqual(before)
})

test('an account waits for an openclaw.json that can be read', async () => {
  write(CONFIG, {})
  writeFileSync(CONFIG, '{ "models": {}, }')
  store([found('deepseek', 'custom')])
  await expect(syncAllProviderAuthToRuntime()).rejects.toThrow('openclaw.json')
  expect(providers.getAccount('deepseek')?.metadata).toBeUndefined()
  write(CONFIG, { models: { providers: { deepseek: byHand } } })
  await syncAllProviderAuthToRuntime()
  expect(providers.getAccount('deepseek')?.metadata).toEqual({ runtimeKey: 'deepseek' })
})

test('the first launch finds the model again that the default account falls back to', async () => {
  const fallbacks = ['groq/small', 'custom-deepseek/deepseek/m']
  const model = { primary: 'anthropic/claude', fallbacks }
  write(CONFIG, { models: { providers: { deepseek: byHand } }, agents: { defaults: { model } } })
  const anthropic = { id: 'a', vendorId: 'anthropic', model: 'claude', fallbackAccountIds: ['deepseek'] }
  store([found('deepseek', 'custom'), anthropic], { defaultProviderAccountId: 'a' })
  await syncAllProviderAuthToRuntime()
  expect(read(CONFIG)).toMatchObject({
    models: { providers: { deepseek: byHand } },
    agents: { defaults: { model: { ...model, fallbacks: ['groq/small', 'deepseek/m'] } } },
  })
})

test('an OpenAI account that is signed in leaves an entry of its name to whoever wrote it', async () => {
  const tokens = { type: 'oauth', accessToken: 'a', refreshToken: 'r', expiresAt: 1 } as const
  await providers.createAccount({ id: 'openai', vendorId: 'openai', authMode: 'oauth_browser' }, tokens)
  write(CONFIG, { models: { providers: { openai: byHand } } })
  await providers.listAccounts()
  await providers.setDefaultAccount('openai')
  expect(read(CONFIG)).toHaveProperty('agents.defaults.model.primary', 'openai-codex/gpt-5.4')
})

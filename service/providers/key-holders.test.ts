import { chmodSync, existsSync, rmSync } from 'node:fs'
import { expect, test } from 'vitest'
import { findObject, listOf, objectAt, parseJsonObject, type JsonObject } from '../core/json-object'
import { useRuntimeHome } from '../runtime-files/runtime-home'
import { getProviderConfig } from './provider-catalogue'
import { syncAllProviderAuthToRuntime } from './provider-runtime-sync'
import { createProviderService } from './provider-service'

const home = useRuntimeHome()
const providers = createProviderService({
  getStatus: () => ({ state: 'running', port: 1 }),
  debouncedReload: () => undefined,
  debouncedRestart: () => undefined,
})

const CONFIG = '.openclaw/openclaw.json'
const AGENTS = ['main', 'sales']
const SEED = 3
const STORIES = 8
const STEPS = 10

/** The same choices at each run. */
let state = SEED
function draw<T>(...choices: T[]): T {
  state = (state * 48_271) % 2_147_483_647
  return choices[state % choices.length] as T
}

const read = (path: string) => (existsSync(home.at(path)) && parseJsonObject(home.read(path))) || {}
const profilesOf = (agent: string) => `.openclaw/agents/${agent}/agent/auth-profiles.json`
const modelsOf = (agent: string) => `.openclaw/agents/${agent}/agent/models.json`

/** One provider whose users sign in, and one whose users have keys. All accounts share its place in the files. */
const PROVIDERS = {
  'minimax-portal': {
    credential: (token: string, email: string) =>
      ({
        type: 'oauth',
        accessToken: token,
        refreshToken: token,
        expiresAt: draw(1, 500, 1000),
        email,
      }) as const,
    profile: (token: string) => ({
      type: 'oauth',
      access: token,
      refresh: token,
      expires: 2000,
      email: token,
    }),
    apiKey: 'minimax-oauth',
  },
  openai: {
    credential: (key: string) => key,
    profile: (key: string) => ({ type: 'api_key', key }),
    apiKey: 'OPENAI_API_KEY',
  },
}

/** What the runtime's files should hold of an account while it is in use. */
interface Expected {
  /** Its key, or the token of its sign-in. */
  token?: string | undefined
  address: unknown
  model?: string
  entry: JsonObject
  /** Models that somebody has added, and ids of other accounts. */
  fallbacks: string[]
}

/** The user and somebody else, who writes into the files, take turns. Answers the accounts that are left in the end. */
async function tellStory(key: keyof typeof PROVIDERS): Promise<object[]> {
  const { credential, profile, apiKey } = PROVIDERS[key]
  /** In the order in which they were saved. */
  const accounts = new Map<string, Expected>()
  let holder = ''
  let chosen = ''
  /** An entry that belongs to no account yet. */
  let foundEntry: JsonObject | undefined
  /** Credentials that somebody has given to an agent in the place of the holder's. */
  const own = new Map<string, unknown>()
  let listed: string[] = []

  const profileIn = (document: JsonObject) => findObject(document, 'profiles', `${key}:default`)
  function save(id: string, account: Expected): void {
    accounts.delete(id)
    accounts.set(id, account)
  }

  /**
   * A change of the accounts takes over what somebody has written into the files: a provider gets an account, and the
   * account that was found there follows to another address. Answers whether there was anything.
   */
  function takeOver(): boolean {
    const found = holder === key ? accounts.get(key) : undefined
    const isMoved = found?.entry.baseUrl !== undefined && found.entry.baseUrl !== found.address
    if (found && isMoved) found.address = found.entry.baseUrl
    if (accounts.size > 0 || !(foundEntry ?? listed.some(agent => own.has(agent)))) return isMoved
    holder = key
    const address = foundEntry?.baseUrl ?? getProviderConfig(key)?.baseUrl
    accounts.set(key, { address, entry: foundEntry ?? {}, fallbacks: [] })
    foundEntry = undefined
    return true
  }
  /** A holder without credentials gets those that somebody has given to an agent. */
  function takeCredentials(): void {
    const account = accounts.get(holder)
    const source = account && !account.token && listed.find(agent => own.has(agent))
    if (!source) return
    account.token = own.get(source) as string
    own.delete(source)
  }
  function hold(id: string): void {
    if (id !== holder) own.clear()
    holder = id
  }
  async function launch(): Promise<string> {
    takeCredentials()
    await syncAllProviderAuthToRuntime()
    return 'the gateway is launched'
  }
  async function look(): Promise<string> {
    await providers.listAccounts()
    return launch()
  }
  async function listAgents(): Promise<string> {
    const document = read(CONFIG)
    const sales = draw<object[]>([], [], [{ id: 'sales' }], [{ id: 'sales', model: `${key}/own` }])
    const list = [{ id: 'main' }, ...sales] as { id: string }[]
    listed = list.map(({ id }) => id)
    objectAt(document, 'agents').list = list
    home.store(document)
    await launch()
    return `somebody lists the agents ${JSON.stringify(list)}`
  }

  /** Each writes something into the files, and says what. */
  const writers: ((step: number) => string | Promise<string>)[] = [
    function writeEntry(step) {
      const address = { baseUrl: `https://by-hand${step}.test/anthropic` }
      const byHand = { apiKey: `by hand ${step}` }
      const entry = accounts.get(holder)?.entry
      const fields: JsonObject = entry
        ? draw<JsonObject>({ note: step }, address, byHand)
        : { ...address, ...byHand, note: step, api: getProviderConfig(key)?.api }
      const document = read(CONFIG)
      Object.assign(objectAt(document, 'models', 'providers', key), fields)
      home.store(document)
      if (entry) Object.assign(entry, fields)
      else foundEntry = fields
      return `somebody writes ${Object.keys(fields).join()} into the entry`
    },
    function writeProfile(step) {
      const agent = draw('main', 'sales', 'sales')
      const document = { version: 1, ...read(profilesOf(agent)) }
      objectAt(document, 'profiles')[`${key}:default`] = { provider: key, ...profile(`by hand ${step}`) }
      home.write(profilesOf(agent), document)
      own.set(agent, `by hand ${step}`)
      return `somebody gives credentials to the agent "${agent}"`
    },
    function renewTokens(step) {
      const agent = draw(...AGENTS)
      const document = read(profilesOf(agent))
      const found = profileIn(document)
      if (!found?.access) return ''
      const token = `renewed ${step}`
      Object.assign(found, { access: token, expires: Number(found.expires) + 1 })
      home.write(profilesOf(agent), document)
      const account = accounts.get(holder)
      if (own.has(agent)) own.set(agent, token)
      else if (account) account.token = token
      return `the agent "${agent}" has a new token`
    },
    function addFallback(step) {
      const fallbacks = accounts.get(chosen)?.fallbacks
      if (!fallbacks) return ''
      const document = read(CONFIG)
      const model = objectAt(document, 'agents', 'defaults', 'model')
      model.fallbacks = [...listOf(model.fallbacks), `groq/${step}`]
      home.store(document)
      fallbacks.push(`groq/${step}`)
      return 'somebody adds a fallback'
    },
    async function loseProviders() {
      const inUse = accounts.get(holder)
      if (!inUse?.token) return ''
      const document = read(CONFIG)
      delete document.models
      delete objectAt(document, 'agents').defaults
      home.store(document)
      inUse.entry = { baseUrl: inUse.address, apiKey }
      inUse.fallbacks = inUse.fallbacks.filter(one => accounts.has(one))
      await launch()
      return 'openclaw.json was deleted or restored'
    },
    async function loseModels() {
      const agent = draw(...AGENTS)
      rmSync(home.at(modelsOf(agent)), { force: true })
      await launch()
      return `the models of the agent "${agent}" are lost`
    },
    listAgents,
  ]

  async function signIn(id: string, step: number): Promise<string> {
    const former = accounts.get(id)
    const address = `https://${id}${step}.test/anthropic`
    const model = `m${step}`
    // "a" and "b" are each other's fallback.
    const other = { a: 'b', b: 'a' }[id]
    const others = other && accounts.get(other)?.fallbacks
    if (others && !former) others.push(id)
    save(id, {
      token: `${id}${step}`,
      address,
      model,
      entry: { ...former?.entry, baseUrl: address, apiKey },
      fallbacks: former?.fallbacks ?? (others ? [other] : []),
    })
    hold(chosen || id)
    if (holder === id) own.clear()
    const fallbackAccountIds = other && [other]
    const account = { id, vendorId: key, baseUrl: address, model, fallbackAccountIds }
    await providers.createAccount(account, credential(`${id}${step}`, id))
    return `${id} signs in`
  }

  /** Each changes an account, and says how. */
  const actions: ((id: string, step: number, account: Expected) => Promise<string>)[] = [
    signIn,
    async function rename(id, step, account) {
      save(id, account)
      await providers.updateAccount(id, { label: `${step}` })
      return `${id} is renamed`
    },
    async function changeModel(id, step, account) {
      save(id, { ...account, model: `m${step}` })
      await providers.updateAccount(id, { model: `m${step}` })
      return `${id} has another model`
    },
    async function changeAddress(id, step, account) {
      if (!account.token) return look()
      const address = `https://${id}${step}.test/anthropic`
      save(id, { ...account, address, entry: { ...account.entry, baseUrl: address, apiKey } })
      await providers.updateAccount(id, { baseUrl: address })
      return `${id} has another address`
    },
    async function makeDefault(id) {
      if (chosen === id) return look()
      chosen = id
      hold(id)
      await providers.setDefaultAccount(id)
      return `${id} becomes the default`
    },
    async function remove(id) {
      accounts.delete(id)
      for (const account of accounts.values()) account.fallbacks = account.fallbacks.filter(one => one !== id)
      if (chosen === id) chosen = ''
      const usable = [...accounts].filter(([, { token }]) => token ?? key !== 'openai')
      if (holder === id) hold((usable.at(-1) ?? [...accounts].at(-1))?.[0] ?? '')
      await providers.deleteAccount(id)
      return `${id} is deleted`
    },
  ]

  const story = [await listAgents()]
  for (let step = 0; step < STEPS; step++) {
    for (const write of writers) if (draw(true, false, false)) story.push(await write(step))

    const id = draw('a', 'b', accounts.has(key) ? key : 'a')
    const changes = draw(true, true, true, false)
    const isTakenOver = changes && takeOver()
    takeCredentials()
    const account = accounts.get(id)
    const act = () => {
      if (!changes) return launch()
      return account ? draw(...actions)(id, step, account) : signIn(id, step)
    }
    const closed = draw('', '', '', '', CONFIG, ...AGENTS.map(profilesOf), ...AGENTS.map(modelsOf))
    if (closed && existsSync(home.at(closed))) {
      chmodSync(home.at(closed), 0o400)
      story.push(await act().catch(error => `${closed} refuses a change: ${error}`))
      chmodSync(home.at(closed), 0o600)
      story.push(await launch())
    } else {
      story.push(await act())
      // Agents without credentials get those of a provider that was found, and all of them its new address.
      if (isTakenOver) story.push(await launch())
    }

    const inUse = accounts.get(holder)
    const config = read(CONFIG)
    const entry = findObject(config, 'models', 'providers', key)
    const expectedEntry = inUse?.entry ?? foundEntry
    const tokenOf = (agent: string) => {
      const found = profileIn(read(profilesOf(agent)))
      return found?.access ?? found?.key
    }
    const latest = story.filter(Boolean).slice(-12)
    expect({
      latest,
      tokens: AGENTS.map(tokenOf),
      entry,
      fallbacks: listOf(findObject(config, 'agents', 'defaults', 'model')?.fallbacks),
      // Where the agents send their credentials.
      addresses: AGENTS.filter(tokenOf).map(
        agent => findObject(read(modelsOf(agent)), 'providers', key)?.baseUrl ?? inUse?.address,
      ),
      keysInModels: listed
        .filter(tokenOf)
        .map(agent => findObject(read(modelsOf(agent)), 'providers', key)?.apiKey),
    }).toEqual({
      latest,
      // An agent that isn't listed and never had credentials gets none.
      tokens: AGENTS.map(agent =>
        listed.includes(agent) || existsSync(home.at(profilesOf(agent)))
          ? (own.get(agent) ?? inUse?.token)
          : undefined,
      ),
      entry: expectedEntry && { ...entry, ...expectedEntry },
      fallbacks: (accounts.get(chosen)?.fallbacks ?? []).map(one => {
        const other = accounts.get(one)
        return other ? `${key}/${other.model}` : one
      }),
      addresses: AGENTS.filter(tokenOf).map(() => inUse?.address),
      keysInModels: listed.filter(tokenOf).map(() => (inUse && key !== 'openai' ? apiKey : undefined)),
    })
  }
  // What somebody has written last makes an account as soon as the accounts are listed.
  takeOver()
  await providers.listAccounts()
  for (const id of accounts.keys()) await providers.deleteAccount(id)
  const left = await providers.listAccounts()
  rmSync(home.at('.openclaw'), { recursive: true })
  return left
}

test('nothing that others write is lost, and no key stands beside another account’s address', async () => {
  for (let story = 0; story < STORIES; story++) {
    expect(await tellStory(draw('minimax-portal', 'openai'))).toEqual([])
  }
})

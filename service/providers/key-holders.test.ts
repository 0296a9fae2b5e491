import { chmodSync, existsSync } from 'node:fs'
import { expect, test } from 'vitest'
import { findObject, listOf, objectAt, parseJsonObject, type JsonObject } from '../core/json-object'
import { useRuntimeHome } from '../runtime-files/runtime-home'
import { syncAllProviderAuthToRuntime } from './provider-runtime-sync'
import { createProviderService } from './provider-service'

const home = useRuntimeHome()
const providers = createProviderService({
  getStatus: () => ({ state: 'running', port: 1 }),
  debouncedReload: () => undefined,
  debouncedRestart: () => undefined,
})

const CONFIG = '.openclaw/openclaw.json'
const AGENT_FILES = ['main', 'sales'].map(id => `.openclaw/agents/${id}/agent/auth-profiles.json`)
const KEY = 'minimax-portal'
const SEED = 7
const STEPS = 100

/** The same choices at each run. */
let state = SEED
function draw<T>(...choices: T[]): T {
  state = (state * 48_271) % 2_147_483_647
  return choices[state % choices.length] as T
}

const read = (path: string) => (existsSync(home.at(path)) && parseJsonObject(home.read(path))) || {}
const profileIn = (document: JsonObject) => findObject(document, 'profiles', `${KEY}:default`)
const entryIn = (document: JsonObject) => findObject(document, 'models', 'providers', KEY)

/** What each account should have in the runtime's files: its token, and what somebody has added to its entry. */
const accounts = new Map<string, { token: string; note?: number }>()
let holder: string | undefined
let chosen: string | undefined

const launch = async () => {
  await syncAllProviderAuthToRuntime()
  return 'the gateway is launched'
}

/** Does something to an account, and says what. */
const actions: ((id: string, step: number) => Promise<string>)[] = [
  async function signIn(id, step) {
    const token = `${id}${step}`
    accounts.set(id, { ...accounts.get(id), token })
    holder = chosen ?? id
    const expiresAt = draw(1, 500, 1000)
    const secret = { type: 'oauth', accessToken: token, refreshToken: token, expiresAt } as const
    await providers.createAccount({ id, vendorId: KEY, authMode: 'oauth_device' }, secret)
    return `${id} signs in`
  },
  async function rename(id, step) {
    if (!accounts.has(id)) return launch()
    await providers.updateAccount(id, { label: `${step}` })
    return `${id} is renamed`
  },
  async function makeDefault(id) {
    if (!accounts.has(id) || chosen === id) return launch()
    holder = chosen = id
    await providers.setDefaultAccount(id)
    return `${id} becomes the default`
  },
  async function remove(id) {
    if (!accounts.delete(id)) return launch()
    if (chosen === id) chosen = undefined
    if (holder === id) [holder] = accounts.keys()
    await providers.deleteAccount(id)
    return `${id} is deleted`
  },
]

test('every agent has the holder’s tokens, and who gets the key back finds its tokens and its entry', async () => {
  home.store({ agents: { list: [{ id: 'main' }, { id: 'sales' }] } })
  const story: string[] = []
  for (let step = 0; step < STEPS; step++) {
    const present = holder && accounts.get(holder)
    if (present && draw(true, false, false)) {
      const path = draw(...AGENT_FILES)
      const document = read(path)
      const profile = profileIn(document) ?? {}
      present.token = `renewed ${step}`
      Object.assign(profile, { access: present.token, expires: Number(profile.expires) + 1 })
      home.write(path, document)
      story.push(`${path} has a new token`)
    }
    if (present && draw(true, false, false)) {
      const document = read(CONFIG)
      present.note = step
      objectAt(document, 'models', 'providers', KEY).note = step
      home.store(document)
      story.push('somebody writes into the entry')
    }

    if (draw(true, false, false)) {
      const document = read(CONFIG)
      const isListed = listOf(findObject(document, 'agents')?.list).length > 1
      objectAt(document, 'agents').list = isListed ? [{ id: 'main' }] : [{ id: 'main' }, { id: 'sales' }]
      home.store(document)
      story.push(`somebody ${isListed ? 'takes an agent out of the list' : 'puts it back'}`)
    }

    const act = () => draw(...actions)(draw('a', 'b'), step)
    const closed = draw(undefined, undefined, CONFIG, ...AGENT_FILES)
    if (closed && existsSync(home.at(closed))) {
      chmodSync(home.at(closed), 0o400)
      story.push(await act().catch(error => `${closed} refuses a change: ${error}`))
      chmodSync(home.at(closed), 0o600)
      story.push(await launch())
    } else {
      story.push(await act())
    }

    const expected = holder === undefined ? undefined : accounts.get(holder)
    const entry = entryIn(read(CONFIG))
    const found = AGENT_FILES.map(path => profileIn(read(path))?.access)
    const latest = story.slice(-6)
    expect({ latest, found, hasEntry: entry !== undefined, note: entry?.note }).toEqual({
      latest,
      found: AGENT_FILES.map(() => expected?.token),
      hasEntry: expected !== undefined,
      note: expected?.note,
    })
  }
})

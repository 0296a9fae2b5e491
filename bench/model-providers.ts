/*
 * Sets up a home with 50 agents and 20 provider accounts, then times three things: listing the
 * accounts, writing all keys to all agents, and running the launch steps over a configuration of 1
 * MB. Each is reported beside plain file work of similar size. The parts build on each other: the
 * accounts must exist before the listing and the sync, and the configuration grows last so that it
 * doesn't slow the first two.
 */
import './our-shell'
import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { makeHome } from '../scripts/make-home'
import { timeOf } from './figures'
import { report } from './report'

const AGENTS = 50
const ACCOUNTS = 20
const MB = 1e6

/** How long a user with many agents and accounts waits for the model providers, and for the runtime's launch. */
export default async function modelProviders(): Promise<void> {
  // The environment is changed before the service modules are imported, so whatever they read from
  // it, on loading or later, belongs to the made home.
  const { HOME: home } = Object.assign(process.env, makeHome())
  const config = join(home, '.openclaw', 'openclaw.json')
  mkdirSync(join(home, '.openclaw'))
  const list = Array.from({ length: AGENTS }, (_, i) => ({ id: `agent-${i}` }))
  writeFileSync(config, JSON.stringify({ agents: { list } }))

  const { createProviderService } = await import('../service/providers/provider-service')
  const { syncAllProviderAuthToRuntime } = await import('../service/providers/provider-runtime-sync')
  const providers = createProviderService({
    getStatus: () => ({ state: 'stopped', port: 1 }),
    debouncedReload() {},
    debouncedRestart() {},
  })
  for (let i = 0; i < ACCOUNTS; i++) {
    const id = `custom-${String(i).padStart(8, '0')}`
    await providers.createAccount({ id, vendorId: 'custom', baseUrl: 'http://llm.test/v1' }, `sk-${i}`)
  }
  // One agent's file, read 50 times, serves for the files of all agents. It must exist by now, or
  // the read throws.
  const profiles = join(home, '.openclaw', 'agents', 'agent-7', 'agent', 'auth-profiles.json')
  const readAll = await timeOf(async () => {
    for (let i = 0; i < AGENTS; i++) JSON.parse(readFileSync(profiles, 'utf8'))
  })
  const listed = await timeOf(() => providers.listAccounts())
  report(`The list of ${ACCOUNTS} accounts`, listed, [`${AGENTS} agents' files read`, readAll], 100)

  // With the agents' folders gone, the sync has to create the files again and can't find them up
  // to date.
  for (const { id } of list) rmSync(join(home, '.openclaw', 'agents', id), { recursive: true })
  // `flush` makes each write wait until the data is on the disk, so the baseline isn't just a copy
  // into the system's cache.
  const written = await timeOf(async () => {
    for (const { id } of list) writeFileSync(join(home, id), '{}', { flush: true })
  })
  const synced = await timeOf(syncAllProviderAuthToRuntime)
  report('All keys to all agents', synced, [`${AGENTS} files written`, written], 3000)

  const { getAllSettings } = await import('../service/core/settings')
  const { LAUNCH_STEPS } = await import('../service/start/launch-steps')
  const settings = await getAllSettings()
  const document = JSON.parse(readFileSync(config, 'utf8')) as object
  // An entry takes 97 letters, two quotes and a comma, 100 bytes; 10,000 of them make the 1 MB.
  writeFileSync(config, JSON.stringify({ ...document, notes: Array(MB / 100).fill('x'.repeat(97)) }))
  const parsed = await timeOf(async () => JSON.stringify(JSON.parse(readFileSync(config, 'utf8'))))
  const prepared = await timeOf(async () => {
    // The steps run one after another with the same settings, which were read before the clock
    // started.
    for (const step of LAUNCH_STEPS) await step(settings)
  })
  report('A launch prepared over 1 MB', prepared, ['the document read and made a text', parsed], 500)
  rmSync(home, { recursive: true })
}

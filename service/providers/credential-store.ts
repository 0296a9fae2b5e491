import { existsSync, readFileSync } from 'node:fs'
import { rename, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { MAIN_AGENT_ID } from '#contract/agents'
import { runScript } from '../core/run-script'
import { getOpenClawConfigDir, getOpenClawDir } from '../runtime-files/folders'

/*
 * Newer runtimes keep the providers' credentials in a database. They refuse each provider that an `auth-profiles.json`
 * names, and the gateway ends. Our files then have another name, and the runtime's own module gives the main agent's to
 * the database, from which all agents take what they lack.
 */

const RUNTIME_FILE = 'auth-profiles.json'
const OWN_FILE = 'auth-profiles.own.json'
const TIME_LIMIT_MS = 60_000

/** Run outside of this process: the module takes much memory. A key that isn't `changed` is taken from the database. */
const EXCHANGE = `
import { readFileSync, writeFileSync } from 'node:fs'
const [module, agentDir, file, changed] = process.argv.slice(1)
const { updateAuthProfileStoreWithLock } = await import(module)
const own = JSON.parse(readFileSync(file, 'utf8'))
const store = await updateAuthProfileStoreWithLock({
  agentDir,
  updater({ profiles }) {
    for (const id of JSON.parse(changed)) delete profiles[id]
    for (const id in own.profiles) profiles[id] ??= own.profiles[id]
    return true
  },
})
if (!store) process.exit(1)
writeFileSync(file, JSON.stringify({ ...own, profiles: store.profiles }, null, 2))
`

const modulePath = () => join(getOpenClawDir(), 'dist', 'plugin-sdk', 'provider-auth.js')

export function hasDatabase(): boolean {
  const path = modulePath()
  return existsSync(path) && readFileSync(path, 'utf8').includes('updateAuthProfileStoreWithLock')
}

const agentDirOf = (agentId: string) => join(getOpenClawConfigDir(), 'agents', agentId, 'agent')

export const authProfilesPath = (agentId: string): string =>
  join(agentDirOf(agentId), hasDatabase() ? OWN_FILE : RUNTIME_FILE)

/** Takes over the file of an older runtime, or of an older version of this application. */
export async function adoptAuthProfiles(agentId: string): Promise<void> {
  const former = join(agentDirOf(agentId), RUNTIME_FILE)
  if (!existsSync(former) || !hasDatabase()) return
  const path = authProfilesPath(agentId)
  await (existsSync(path) ? rm(former) : rename(former, path))
}

/**
 * Gives the runtime's database these profiles as they stand in our file, and those that it lacks. All others come from
 * there: the runtime renews tokens.
 */
export async function exchangeAuthProfiles(changedIds: string[]): Promise<void> {
  const file = authProfilesPath(MAIN_AGENT_ID)
  if (!hasDatabase() || !existsSync(file)) return
  const args = [pathToFileURL(modulePath()).href, agentDirOf(MAIN_AGENT_ID), file, JSON.stringify(changedIds)]
  const { code, stderr } = await runScript('--input-type=module', ['--eval', EXCHANGE, ...args], {
    timeoutMs: TIME_LIMIT_MS,
  })
  if (code !== 0) throw new Error(`The runtime didn't take the providers' credentials: ${stderr.slice(-500)}`)
}

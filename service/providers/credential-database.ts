import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { reasonText } from '#contract/reasons'
import { objectsIn, parseJsonObject, type JsonObject } from '../core/json-object'
import { logger } from '../core/logger'
import { oneAtATime } from '../core/one-at-a-time'
import { runScript } from '../core/run-script'
import { getOpenClawConfigDir, getOpenClawDir } from '../runtime-files/folders'

/** Loading the runtime's module takes about a second, on a slow computer several. */
const TIME_LIMIT_MS = 20_000

/** A renewal of tokens takes a second or two, and never ends if the gateway has been killed meanwhile. */
const RENEWAL_LIMIT_MS = 5000

/** The credentials in the runtime's database, each store in the form of an `auth-profiles.json`. */
export interface CredentialStores {
  /** What all agents use that have nothing else. */
  shared: JsonObject
  /** What each agent uses: the shared credentials, or its own ones in their place. */
  agents: Map<string, JsonObject>
}

/** Changes the shared store, or what an agent has of its own. */
export interface StoreChange {
  agentId?: string
  /** Records of new values by the names of their parts, such as `profiles`. Null takes something away. */
  parts: Record<string, JsonObject>
}

/** Answers `{}` where the runtime's module can't change a store: then it keeps the credentials in files. */
const SCRIPT = `
import { text } from 'node:stream/consumers'
import { setTimeout as sleep } from 'node:timers/promises'
const { ensureAuthProfileStore, updateAuthProfileStoreWithLock } = await import(process.argv[1])
const { agentDirs, changes } = JSON.parse(await text(process.stdin))
const read = agentDir => ensureAuthProfileStore(agentDir, { readOnly: true, allowKeychainPrompt: false })
const readAll = () => (agentDirs.length > 0 ? [read(), ...agentDirs.map(read)] : [])
const updaterOf = parts => store => {
  for (const part in parts) {
    const values = (store[part] ??= {})
    for (const name in parts[part])
      if (parts[part][name] === null) delete values[name]
      else values[name] = parts[part][name]
  }
  // After a refusal the runtime leaves a profile alone for minutes, even if there is another key in it by then.
  for (const name in parts.profiles) delete store.usageStats?.[name]
  return true
}
const answer = {}
if (updateAuthProfileStoreWithLock) {
  // While the runtime renews tokens, a mark stands in their place. If it is replaced, the new tokens are lost.
  const isRenewing = () => JSON.stringify(readAll()).includes('oauth-refresh-fence')
  const patienceEnds = Date.now() + ${RENEWAL_LIMIT_MS}
  while (isRenewing() && Date.now() < patienceEnds) await sleep(200)
  for (const { agentDir, parts } of changes) {
    const isDone = await updateAuthProfileStoreWithLock({ agentDir, updater: updaterOf(parts) })
    if (!isDone) throw new Error('The credentials were refused')
  }
  answer.stores = readAll()
}
process.stdout.write('\\n' + JSON.stringify(answer), () => process.exit())
`

const takeTurn = oneAtATime()

/** Modules that have answered `{}`. */
const keepingFiles = new Set<string>()

/**
 * Makes these changes and answers what the agents have then; undefined if the runtime keeps the credentials in files.
 * Only its own module for plugins may open the database. That takes 200 MB, and so happens in another process.
 */
export async function openCredentialDatabase(
  agentIds: readonly string[],
  changes: readonly StoreChange[] = [],
): Promise<CredentialStores | undefined> {
  const path = join(getOpenClawDir(), 'dist', 'plugin-sdk', 'provider-auth.js')
  if (!existsSync(path) || keepingFiles.has(path)) return undefined
  const input = JSON.stringify({
    agentDirs: agentIds.map(agentDirOf),
    changes: changes.map(({ agentId, parts }) => ({ agentDir: agentId && agentDirOf(agentId), parts })),
  })
  const args = ['--eval', SCRIPT, pathToFileURL(path).href]
  const { stdout, ...end } = await takeTurn(() =>
    runScript('--input-type=module', args, { timeoutMs: TIME_LIMIT_MS, input }),
  )
  // The module may have written lines of its own before.
  const answer = parseJsonObject(stdout.slice(stdout.lastIndexOf('\n')))
  if (!answer) {
    logger.warn("The runtime's database of credentials can't be opened:", end)
    throw new Error(reasonText("The agent runtime doesn't take credentials at present"))
  }
  if (!answer.stores) {
    keepingFiles.add(path)
    return undefined
  }
  const [shared = {}, ...agents] = objectsIn(answer.stores)
  return { shared, agents: new Map(agentIds.map((id, index) => [id, agents[index] ?? {}])) }
}

const agentDirOf = (agentId: string) => join(getOpenClawConfigDir(), 'agents', agentId, 'agent')

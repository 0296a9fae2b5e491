import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { homedir } from 'node:os'
import { dirname, join } from 'node:path'

/*
 * The module with which plugins reach the credentials of model providers. All agents share one store. What an agent has of
 * its own goes before that.
 */

interface CredentialStore {
  profiles: Record<string, { provider?: string }>
  order?: Record<string, string[]>
  lastGood?: Record<string, string>
  usageStats?: Record<string, { cooldownUntil: number }>
}

type Stores = Record<string, CredentialStore | undefined>

const SHARED = 'shared'
const inRuntimeFolder = (...path: string[]) => join(homedir(), '.openclaw', ...path)
const databasePath = () => inRuntimeFolder('database', 'credentials.json')

export function ensureAuthProfileStore(agentDir?: string): CredentialStore {
  for (const dir of [undefined, agentDir]) refuseFormerFile(dir)
  const { [SHARED]: shared, [agentDir ?? SHARED]: own } = readStores()
  return { ...shared, ...own, profiles: { ...shared?.profiles, ...own?.profiles } }
}

/** Returns null where the store can't be changed. */
export async function updateAuthProfileStoreWithLock({
  agentDir,
  updater,
}: {
  agentDir?: string
  updater: (store: CredentialStore) => boolean
}): Promise<CredentialStore | null> {
  try {
    refuseFormerFile(agentDir)
  } catch (error) {
    console.error('auth profile store update failed:', error)
    return null
  }
  const stores = readStores()
  const store = stores[agentDir ?? SHARED] ?? { profiles: {} }
  if (updater(store)) {
    mkdirSync(dirname(databasePath()), { recursive: true })
    const content = JSON.stringify({ ...stores, [agentDir ?? SHARED]: store })
    writeFileSync(databasePath(), content, { mode: 0o600 })
  }
  return store
}

/** Earlier versions have kept the credentials in a file for each agent. */
export function refuseFormerFile(agentDir = inRuntimeFolder('agents', 'main', 'agent')): void {
  const path = join(agentDir, 'auth-profiles.json')
  if (!existsSync(path)) return
  const { profiles } = JSON.parse(readFileSync(path, 'utf8')) as CredentialStore
  const providers = new Set(Object.values(profiles).map(({ provider }) => provider))
  throw new Error(
    `Auth profile store ~/.openclaw/state/openclaw.sqlite requires legacy credential migration; affected providers: ${[...providers].join(', ')}; run openclaw doctor --fix.`,
  )
}

const readStores = (): Stores =>
  existsSync(databasePath()) ? (JSON.parse(readFileSync(databasePath(), 'utf8')) as Stores) : {}

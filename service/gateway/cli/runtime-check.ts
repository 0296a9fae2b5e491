import { rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { reasonText } from '#contract/reasons'
import { findObject, objectsIn, parseJsonObject, textOf, type JsonObject } from '../../core/json-object'
import { logger } from '../../core/logger'
import { getOpenClawConfigDir } from '../../runtime-files/folders'
import { runOpenClaw } from './run-openclaw'

const ANSWER_TIMEOUT_MS = 30_000

/**
 * What the runtime refuses about its configuration, and where that stands; undefined where it takes everything. `draft`
 * takes the place of the stored configuration, and only what it says below `place` is looked at.
 */
export async function findConfigFault(
  { draft, place: wanted, signal }: { draft?: JsonObject; place?: string; signal?: AbortSignal },
  run = runOpenClaw,
): Promise<string | undefined> {
  // Drafts are checked one at a time, by whoever holds the configuration's lock. They hold secrets: with a name for each, a
  // crash would leave another one behind.
  const path = draft && join(getOpenClawConfigDir(), 'openclaw.draft.json')
  try {
    if (path) await writeFile(path, JSON.stringify(draft), { mode: 0o600 })
    const answer = await ask(['config', 'validate'], run, path, signal)
    const faults = objectsIn(answer?.issues).map(({ path, message }) => ({
      place: textOf(path),
      reason: textOf(message),
    }))
    const fault = faults.find(({ place }) => !wanted || `${place}.`.startsWith(`${wanted}.`))
    return fault && reasonText('The agent runtime refuses "{place}" in openclaw.json: {reason}', fault)
  } finally {
    if (path) await rm(path, { force: true })
  }
}

/**
 * Whether the runtime can load an installed plugin: one that was built for another version may fail. A runtime that can't
 * be asked is taken to load it.
 */
export async function canLoadPlugin(id: string, run = runOpenClaw): Promise<boolean> {
  // The user's configuration may shut the plugin out. Without any, the runtime loads whatever is installed.
  const none = join(getOpenClawConfigDir(), 'openclaw.none.json')
  const answer = await ask(['plugins', 'inspect', id, '--runtime'], run, none)
  return findObject(answer, 'plugin')?.status !== 'error'
}

/** Has the runtime's command-line tool answer in JSON, if need be with another configuration than the user's. */
async function ask(
  args: string[],
  run: typeof runOpenClaw,
  config?: string,
  signal?: AbortSignal,
): Promise<JsonObject | undefined> {
  const env = { ...process.env, ...(config && { OPENCLAW_CONFIG_PATH: config }) }
  const options = { env, timeoutMs: ANSWER_TIMEOUT_MS, ...(signal && { signal }) }
  try {
    return parseJsonObject((await run([...args, '--json'], options)).stdout)
  } catch (error) {
    if (!signal?.aborted) logger.warn(`The agent runtime doesn't answer "${args.join(' ')}":`, error)
    return undefined
  }
}

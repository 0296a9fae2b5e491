import { randomUUID } from 'node:crypto'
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
  const answer = await ask(['config', 'validate'], draft, run, signal)
  const faults = objectsIn(answer?.issues).map(({ path, message }) => ({
    place: textOf(path),
    reason: textOf(message),
  }))
  const fault = faults.find(({ place }) => !wanted || `${place}.`.startsWith(`${wanted}.`))
  return fault && reasonText('The agent runtime refuses "{place}" in openclaw.json: {reason}', fault)
}

/**
 * Whether the runtime can load an installed plugin: one that was built for another version may fail. A runtime that can't
 * be asked is taken to load it.
 */
export async function canLoadPlugin(id: string, run = runOpenClaw): Promise<boolean> {
  const config = { plugins: { entries: { [id]: { enabled: true } } } }
  const answer = await ask(['plugins', 'inspect', id, '--runtime'], config, run)
  return findObject(answer, 'plugin')?.status !== 'error'
}

/** Has the runtime's command-line tool answer in JSON, if need be with another configuration than the user's. */
async function ask(
  args: string[],
  config: JsonObject | undefined,
  run: typeof runOpenClaw,
  signal?: AbortSignal,
): Promise<JsonObject | undefined> {
  const path = join(getOpenClawConfigDir(), `openclaw.${randomUUID()}.json`)
  try {
    if (config) await writeFile(path, JSON.stringify(config), { mode: 0o600 })
    const env = { ...process.env, ...(config && { OPENCLAW_CONFIG_PATH: path }) }
    const { stdout } = await run([...args, '--json'], {
      env,
      timeoutMs: ANSWER_TIMEOUT_MS,
      ...(signal && { signal }),
    })
    return parseJsonObject(stdout)
  } catch (error) {
    logger.warn(`The agent runtime doesn't answer "${args.join(' ')}":`, error)
    return undefined
  } finally {
    if (config) await rm(path, { force: true })
  }
}

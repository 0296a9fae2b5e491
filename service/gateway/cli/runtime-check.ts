import { randomUUID } from 'node:crypto'
import { rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { findObject, objectsIn, parseJsonObject, textOf, type JsonObject } from '../../core/json-object'
import { logger } from '../../core/logger'
import { getOpenClawConfigDir } from '../../runtime-files/folders'
import { runOpenClaw } from './run-openclaw'

const ANSWER_TIMEOUT_MS = 30_000

/** Something with which the runtime doesn't start. */
export interface ConfigFault {
  /** Where it stands, as keys with dots between them. */
  path: string
  message: string
}

/** What the runtime refuses about a configuration. Nothing, where it can't be asked. */
export async function findConfigFaults(config: JsonObject, run = runOpenClaw): Promise<ConfigFault[]> {
  const answer = await ask(['config', 'validate'], config, run)
  return objectsIn(answer?.issues).map(({ path, message }) => ({
    path: textOf(path),
    message: textOf(message),
  }))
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

/** Has the runtime's command-line tool answer in JSON, with another configuration in the place of the user's. */
async function ask(
  args: string[],
  config: JsonObject,
  run: typeof runOpenClaw,
): Promise<JsonObject | undefined> {
  const path = join(getOpenClawConfigDir(), `openclaw.${randomUUID()}.json`)
  try {
    await writeFile(path, JSON.stringify(config), { mode: 0o600 })
    const env = { ...process.env, OPENCLAW_CONFIG_PATH: path }
    const { stdout } = await run([...args, '--json'], { env, timeoutMs: ANSWER_TIMEOUT_MS })
    return parseJsonObject(stdout)
  } catch (error) {
    logger.warn(`The agent runtime doesn't answer "${args.join(' ')}":`, error)
    return undefined
  } finally {
    await rm(path, { force: true })
  }
}

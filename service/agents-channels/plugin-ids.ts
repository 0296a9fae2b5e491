import { readFile } from 'node:fs/promises'
import { join, relative } from 'node:path'
import { findObject, parseJsonObject, type JsonObject } from '../core/json-object'
import { logger } from '../core/logger'
import { writeWholeFile } from '../core/whole-file'

/** WeCom's plugin gives itself the wrong id: the configuration enables it by the right one. */
const WRONG_ID = 'wecom-openclaw-plugin'
const RIGHT_ID = 'wecom'
const WRONG_ID_IN_CODE = /\b(id\s*:\s*(["']))wecom-openclaw-plugin\2/g

/** Gives WeCom's plugin the id under which the runtime looks for it. Other plugins stay untouched. */
export async function fixupPluginManifest(folder: string): Promise<void> {
  await rewriteJson(join(folder, 'openclaw.plugin.json'), manifest => {
    if (manifest.id === WRONG_ID) manifest.id = RIGHT_ID
  })
  const manifest = await rewriteJson(join(folder, 'package.json'), manifest => {
    correctName(manifest, 'name')
    const install = findObject(manifest, 'openclaw', 'install') ?? {}
    correctName(install, 'npmSpec')
    correctName(install, 'localPath')
  })
  for (const entry of [manifest?.main, manifest?.module]) {
    if (typeof entry !== 'string' || relative(folder, join(folder, entry)).startsWith('..')) continue
    await rewrite(join(folder, entry), code => code.replace(WRONG_ID_IN_CODE, `$1${RIGHT_ID}$2`))
  }
}

function correctName(holder: JsonObject, key: string): void {
  const name = holder[key]
  if (typeof name === 'string') holder[key] = name.replace(WRONG_ID, RIGHT_ID)
}

async function rewriteJson(
  path: string,
  change: (document: JsonObject) => void,
): Promise<JsonObject | undefined> {
  let document: JsonObject | undefined
  await rewrite(path, text => {
    document = parseJsonObject(text)
    if (!document) return text
    const before = JSON.stringify(document)
    change(document)
    return JSON.stringify(document) === before ? text : `${JSON.stringify(document, null, 2)}\n`
  })
  return document
}

/** A missing file is skipped: not every plugin has all of them. */
async function rewrite(path: string, change: (text: string) => string): Promise<void> {
  const text = await readFile(path, 'utf8').catch(() => '')
  const changed = change(text)
  if (changed === text) return
  await writeWholeFile(path, changed)
  logger.info(`[plugin] Fixed the plugin's id in ${path}`)
}

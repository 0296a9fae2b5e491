import { app } from 'electron'
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { OPENROUTER_URL, SITE_URL } from '#contract/build-settings'
import { getResourcesDir } from '../../core/folders'
import { writeWholeFileSync } from '../../core/whole-file'
import { appendNodeRequireToNodeOptions } from '../../core/win-shell'

const FILE = 'gateway-fetch-preload.cjs'

/**
 * Writes the script that starts the gateway, and returns its path. When it can't be written, the script of an earlier
 * launch is used.
 */
export function ensureGatewayFetchPreload(folder = app.getPath('userData')): string {
  const path = join(folder, FILE)
  try {
    const script = readFileSync(join(getResourcesDir(), FILE), 'utf8')
      .replace('__SITE__', SITE_URL)
      .replace('__OPENROUTER__', new URL(OPENROUTER_URL).hostname)
      // Replaced by a function, since the path may hold a "$", which has a meaning in a replacement text.
      .replace("'__NODE_OPTIONS__'", () => JSON.stringify(appendNodeRequireToNodeOptions(undefined, path)))
    writeWholeFileSync(path, script)
  } catch {
    // The gateway starts without the script too.
  }
  return path
}

import { app } from 'electron'
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { OPENROUTER_URL, SITE_URL } from '#contract/build-settings'
import { getResourcesDir } from '../../core/folders'
import { writeWholeFileSync } from '../../core/whole-file'
import { appendNodeRequireToNodeOptions } from '../../core/win-shell'

const FILE = 'gateway-fetch-preload.cjs'

/**
 * Writes the script that starts the gateway, and answers its path. Where it can't be written, the one of an earlier
 * launch does.
 */
export function ensureGatewayFetchPreload(folder = app.getPath('userData')): string {
  const path = join(folder, FILE)
  try {
    const script = readFileSync(join(getResourcesDir(), FILE), 'utf8')
      .replace('__SITE__', SITE_URL)
      .replace('__OPENROUTER__', new URL(OPENROUTER_URL).hostname)
      // A function: the path may hold a "$".
      .replace("'__NODE_OPTIONS__'", () => JSON.stringify(appendNodeRequireToNodeOptions(undefined, path)))
    writeWholeFileSync(path, script)
  } catch {
    // The gateway starts without it too.
  }
  return path
}

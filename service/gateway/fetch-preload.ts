import { app } from 'electron'
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { OPENROUTER_URL, SITE_URL } from '#contract/build-settings'
import source from './fetch-preload-source.cjs?raw'

/**
 * Writes the script that the gateway loads first, and answers its path. Where it can't be written, the one of an
 * earlier launch does.
 */
export function ensureGatewayFetchPreload(folder = app.getPath('userData')): string {
  const path = join(folder, 'gateway-fetch-preload.cjs')
  const script = source
    .replace('__SITE__', SITE_URL)
    .replace('__OPENROUTER__', new URL(OPENROUTER_URL).hostname)
  try {
    writeFileSync(path, script)
  } catch {
    // The gateway starts without it too.
  }
  return path
}

import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { afterEach, beforeEach, vi } from 'vitest'
import type { JsonObject } from '../core/json-object'

const CONFIG = '.openclaw/openclaw.json'

/** For tests: each gets a home folder of its own, with the runtime's files in it. */
export function useRuntimeHome() {
  let home = ''
  beforeEach(() => {
    home = mkdtempSync(join(tmpdir(), 'home-'))
    for (const name of ['HOME', 'USERPROFILE', 'TERNWICK_REPO_ROOT']) vi.stubEnv(name, home)
    // The application's own files.
    for (const name of ['XDG_CONFIG_HOME', 'APPDATA']) vi.stubEnv(name, join(home, 'config'))
  })
  afterEach(() => {
    rmSync(home, { recursive: true, force: true })
    vi.unstubAllEnvs()
  })

  const at = (path: string) => join(home, path)
  const write = (path: string, content: unknown) => {
    mkdirSync(dirname(at(path)), { recursive: true })
    writeFileSync(at(path), typeof content === 'string' ? content : JSON.stringify(content))
  }
  return {
    at,
    write,
    read: (path: string) => readFileSync(at(path), 'utf8'),
    /** What stands below these keys of `openclaw.json`. */
    stored: (...path: string[]): unknown =>
      path.reduce<unknown>(
        (value, key) => (value as JsonObject | undefined)?.[key],
        JSON.parse(readFileSync(at(CONFIG), 'utf8')),
      ),
    store: (document: object) => write(CONFIG, document),
  }
}

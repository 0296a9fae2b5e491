import { afterEach, beforeEach, vi } from 'vitest'
import type { JsonObject } from '../core/json-object'
import { useTestFolder } from '../core/test-folder'

const CONFIG = '.openclaw/openclaw.json'

/** Gives each test a home folder of its own, with the runtime's files in it. */
export function useRuntimeHome() {
  const home = useTestFolder()
  beforeEach(() => {
    for (const name of ['HOME', 'USERPROFILE', 'TERNWICK_REPO_ROOT']) vi.stubEnv(name, home.at())
    // The application keeps its own files below these.
    for (const name of ['XDG_CONFIG_HOME', 'APPDATA']) vi.stubEnv(name, home.at('config'))
  })
  afterEach(() => void vi.unstubAllEnvs())

  return {
    ...home,
    /** Reads the value below these keys of `openclaw.json`. */
    stored: (...path: string[]): unknown =>
      path.reduce<unknown>(
        (value, key) => (value as JsonObject | undefined)?.[key],
        JSON.parse(home.read(CONFIG)),
      ),
    store: (document: object) => home.write(CONFIG, document),
    /** Gives the runtime a plugin for these channels. Any other it fetches. */
    buildIn: (...channels: string[]) =>
      home.write('node_modules/openclaw/dist/extensions/chat/openclaw.plugin.json', { id: 'chat', channels }),
  }
}

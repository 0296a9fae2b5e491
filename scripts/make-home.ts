import { mkdirSync, mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

/**
 * Makes an empty home folder. The variables lead programs to it in the place of the user's own folders: each system has
 * names of its own for these.
 */
export function makeHome() {
  const home = mkdtempSync(join(tmpdir(), 'kelvane-'))
  const [config, temporary] = [join(home, 'config'), join(home, 'tmp')]
  mkdirSync(temporary)
  return {
    HOME: home,
    XDG_CONFIG_HOME: config,
    TMPDIR: temporary,
    USERPROFILE: home,
    APPDATA: config,
    LOCALAPPDATA: config,
    TEMP: temporary,
    TMP: temporary,
  }
}

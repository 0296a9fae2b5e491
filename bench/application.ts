import { mkdirSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { Application } from '../e2e/application'
import { canIsolate, enterOwnNetwork } from '../e2e/network-namespace'
import { buildWhenStale, KIT_STANDIN } from '../scripts/build'
import { SAMPLE_SPEECH_FILE } from '../standins/cloud/speech-file'

let isolated = false

/** A built application with a home folder and a network of its own, not started yet; `remove` when it has quit. */
export async function prepareApplication(): Promise<{ application: Application; remove: () => void }> {
  await buildWhenStale()
  if (!isolated && canIsolate()) enterOwnNetwork()
  isolated = true
  const home = mkdtempSync(join(tmpdir(), 'bench-'))
  mkdirSync(join(home, 'tmp'))
  const application = new Application(home, {
    HOME: home,
    XDG_CONFIG_HOME: home,
    TMPDIR: join(home, 'tmp'),
    DISPLAY: '',
    KELVANE_SHELL_DEBUGGING_PORT: '9222',
    TERNWICK_USBXU_LIBRARY: KIT_STANDIN,
    KELVANE_SHELL_MICROPHONE: SAMPLE_SPEECH_FILE,
  })
  return { application, remove: () => rmSync(home, { recursive: true, force: true, maxRetries: 5 }) }
}

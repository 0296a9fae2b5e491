import type { Page } from '@playwright/test'
import { mkdirSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { Application } from '../e2e/application'
import { canIsolate, enterOwnNetwork } from '../e2e/network-namespace'
import { buildWhenStale } from '../scripts/build'
import { report } from './report'

const REQUESTS = 500
const PATH = '/api/logs/dir'

/** A page's request through the request channel and the relay, beside the page's own HTTP call of the same route. */
export default async function pageRequest(): Promise<void> {
  await buildWhenStale()
  if (canIsolate()) enterOwnNetwork()
  const home = mkdtempSync(join(tmpdir(), 'bench-'))
  mkdirSync(join(home, 'tmp'))
  const application = new Application(home, {
    HOME: home,
    XDG_CONFIG_HOME: home,
    TMPDIR: join(home, 'tmp'),
    DISPLAY: '',
    KELVANE_SHELL_DEBUGGING_PORT: '9222',
  })
  const page = await application.start()
  const relayed = await medianTime(page, `window.bridge.ipc.invoke('hostapi:fetch', { path: '${PATH}' })`)
  const plain = await medianTime(page, `fetch('http://127.0.0.1:13210${PATH}').then(reply => reply.json())`)
  await application.quit()
  rmSync(home, { recursive: true, force: true, maxRetries: 5 })
  report('a page’s request through channel and relay', relayed, ['plain HTTP from the page', plain], 10)
}

/** The request is a text, since it runs in the page. */
async function medianTime(page: Page, request: string): Promise<number> {
  const times = (await page.evaluate(`(async () => {
    const times = []
    for (let i = 0; i < ${REQUESTS}; i++) {
      const start = performance.now()
      await ${request}
      times.push(performance.now() - start)
    }
    return times
  })()`)) as number[]
  return times.sort((a, b) => a - b)[REQUESTS / 2] ?? NaN
}

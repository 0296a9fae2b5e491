import type { Page } from '@playwright/test'
import type { Application } from '../e2e/application'
import { withApplication } from './application'
import { median } from './figures'
import { report } from './report'

const REQUESTS = 500
const PATH = '/api/logs/dir'

/** A page's request through the request channel and the relay, beside the page's own HTTP call of the same route. */
export default () => withApplication(pageRequest)

async function pageRequest(application: Application): Promise<void> {
  const page = await application.start()
  const relayed = await medianTime(page, `window.bridge.ipc.invoke('hostapi:fetch', { path: '${PATH}' })`)
  const plain = await medianTime(page, `fetch('http://127.0.0.1:13210${PATH}').then(reply => reply.json())`)
  report('a page’s request through channel and relay', relayed, ['plain HTTP from the page', plain], 10)
}

/** The request is a text, since it runs in the page. */
async function medianTime(page: Page, request: string): Promise<number> {
  const times = await page.evaluate<number[]>(`(async () => {
    const times = []
    for (let i = 0; i < ${REQUESTS}; i++) {
      const start = performance.now()
      await ${request}
      times.push(performance.now() - start)
    }
    return times
  })()`)
  return median(times)
}

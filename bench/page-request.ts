import type { Page } from '@playwright/test'
import { prepareApplication } from './application'
import { report } from './report'

const REQUESTS = 500
const PATH = '/api/logs/dir'

/** A page's request through the request channel and the relay, beside the page's own HTTP call of the same route. */
export default async function pageRequest(): Promise<void> {
  const application = await prepareApplication()
  const page = await application.start()
  const relayed = await medianTime(page, `window.bridge.ipc.invoke('hostapi:fetch', { path: '${PATH}' })`)
  const plain = await medianTime(page, `fetch('http://127.0.0.1:13210${PATH}').then(reply => reply.json())`)
  await application.quit()
  await application.remove()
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

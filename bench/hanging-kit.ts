import type { Page } from '@playwright/test'
import { prepareApplication } from './application'
import { report } from './report'

const REQUESTS = 300

/** What a meeting kit that never answers costs everybody else, beside one that does. */
export default async function hangingKit(): Promise<void> {
  const healthy = await measure(0)
  const hanging = await measure(600_000)
  report('slowest other request while the kit hangs', hanging.slowest, ['healthy kit', healthy.slowest], 50)
  report(
    'quitting while the kit hangs',
    hanging.quit,
    ['healthy kit', healthy.quit],
    Math.ceil(healthy.quit) + 200,
  )
}

async function measure(delayMs: number): Promise<{ slowest: number; quit: number }> {
  const application = await prepareApplication()
  const page = await application.start()
  await application.command('plugKit')
  await page.evaluate(() => window.usbxu.probePresenceAsync({ force: true }))
  await application.command('changeKit', { delayMs })

  const probe = page.evaluate(() => window.usbxu.probePresenceAsync({ force: true }))
  const slowest = await slowestRequest(page)
  await probe
  const begun = performance.now()
  await application.quit()
  const quit = performance.now() - begun
  await application.remove()
  return { slowest, quit }
}

const slowestRequest = (page: Page) =>
  page.evaluate(async requests => {
    let slowest = 0
    for (let request = 0; request < requests; request++) {
      const begun = performance.now()
      await window.bridge.ipc.invoke('app:name')
      slowest = Math.max(slowest, performance.now() - begun)
    }
    return slowest
  }, REQUESTS)

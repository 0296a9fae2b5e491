/*
 * Runs the same measurement on two fresh applications, one with a kit that answers without delay
 * and one whose kit is delayed by ten minutes. Each run gives the slowest of many small requests
 * sent during a kit probe, and the time to quit. The healthy run serves as the baseline for both
 * reports.
 */
import type { Page } from '@playwright/test'
import type { Application } from '../e2e/application'
import { withApplication } from './application'
import { timeOf } from './figures'
import { report } from './report'

const REQUESTS = 300

/** What a meeting kit that never answers costs everybody else, beside one that does. */
export default async function hangingKit(): Promise<void> {
  const healthy = await withApplication(application => measure(application, 0))
  const hanging = await withApplication(application => measure(application, 600_000))
  // The limit follows the healthy run: if that quits in 350.2 ms, the hanging one may take 351 +
  // 200 = 551 ms.
  report('slowest other request while the kit hangs', hanging.slowest, ['healthy kit', healthy.slowest], 50)
  report(
    'quitting while the kit hangs',
    hanging.quit,
    ['healthy kit', healthy.quit],
    Math.ceil(healthy.quit) + 200,
  )
}

async function measure(application: Application, delayMs: number) {
  const page = await application.start()
  await application.command('plugKit')
  await page.evaluate(() => window.usbxu.probePresenceAsync({ force: true }))
  // The delay is set only after a first probe has found the kit, so that setup is the same in both
  // runs.
  await application.command('changeKit', { delayMs })

  // Not awaited yet, so that the requests below are sent while the probe is under way.
  const probe = page.evaluate(() => window.usbxu.probePresenceAsync({ force: true }))
  const slowest = await slowestRequest(page)
  await probe
  return { slowest, quit: await timeOf(() => application.quit()) }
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

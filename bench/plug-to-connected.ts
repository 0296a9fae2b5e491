/*
 * Plugs a kit in and out three times and reports the slowest time until the devices page shows its
 * success badge, beside the slowest single reading of the kit. In each round the watch is set up
 * in the page before the kit is plugged in, so the event can't be missed, and the round ends when
 * the page says "Disconnected" again. Without that wait the next watch could find the old badge.
 */
import type { Page } from '@playwright/test'
import type { Application } from '../e2e/application'
import { kitNamed, ownKit, startSignedIn } from '../e2e/people'
import type { Cloud } from '../standins/cloud/server'
import { withApplication } from './application'
import { report } from './report'

const KIT = kitNamed('KV-7')
const ROUNDS = 3

/** How long after plugging the kit in the devices page says "Connected". */
export default () => withApplication(plugToConnected)

async function plugToConnected(application: Application, cloud: Cloud): Promise<void> {
  ownKit(cloud)
  const page = await startSignedIn(application)
  await page.getByText('Disconnected').waitFor()

  let [slowest, reading] = [0, 0]
  for (let round = 0; round < ROUNDS; round++) {
    // The promise comes wrapped in an object, because `evaluateHandle` would wait for a bare one,
    // and it can't resolve before the kit is plugged in. The later `evaluate` does wait for it.
    const watch = await watchForConnected(page)
    await application.command('plugKit', { serialNumber: KIT.deviceSn })
    slowest = Math.max(slowest, await watch.evaluate(({ shown }) => shown))
    reading = Math.max(reading, await timeToRead(page))
    await application.command('unplugKit')
    await page.getByText('Disconnected').waitFor()
  }
  report('Plug to "Connected"', slowest, ['one reading of the kit', reading], 1000)
}

/** `shown`: milliseconds from the page's event for a new camera until it shows "Connected". */
const watchForConnected = (page: Page) =>
  page.evaluateHandle(() => ({
    shown: new Promise<number>(resolve => {
      let plugged = 0
      navigator.mediaDevices.addEventListener('devicechange', () => (plugged = performance.now()), {
        once: true,
      })
      // The badge may appear as a new element or by a change of class, so both child lists and
      // attributes are watched.
      new MutationObserver((_changes, observer) => {
        if (!document.querySelector('main .badge-success')) return
        observer.disconnect()
        resolve(performance.now() - plugged)
      }).observe(document.body, { subtree: true, attributes: true, childList: true })
    }),
  }))

const timeToRead = (page: Page) =>
  page.evaluate(async () => {
    const begun = performance.now()
    await window.usbxu.probePresenceAsync({ force: true })
    return performance.now() - begun
  })

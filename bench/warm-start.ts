import type { Application } from '../e2e/application'
import { startSignedIn } from '../e2e/people'
import { withApplication } from './application'
import { compare, servePages, timeApplication, timeBareChromium } from './bare-chromium'

const RUNS = 5

/** From the start of the process to the devices page of somebody who is signed in. */
export default () => withApplication(warmStart)

async function warmStart(application: Application): Promise<void> {
  const page = await startSignedIn(application)
  await page.getByRole('button', { name: 'Add Device' }).waitFor()
  await application.quit()

  const pages = await servePages()
  const timeStart = () => timeApplication(application.env, 'largest-contentful-paint')
  await compare('Warm start to the devices page', RUNS, timeStart, () => timeBareChromium(pages.address))
  pages.close()
}

import { startSignedIn } from '../e2e/people'
import { launchApplication } from '../shell/launch'
import { startCloud } from '../standins/cloud/server'
import { prepareApplication } from './application'
import { compare, DEBUGGING_PORT, servePages, timeBareChromium, timeOfPaint } from './bare-chromium'

const RUNS = 5

/** From the start of the process to the devices page of somebody who is signed in. */
export default async function warmStart(): Promise<void> {
  const application = await prepareApplication()
  const cloud = await startCloud()
  const page = await startSignedIn(application)
  await page.getByRole('button', { name: 'Add Device' }).waitFor()
  await application.quit()

  const pages = await servePages()
  const timeApplication = async () => {
    const started = Date.now()
    const env = { ...application.env, KELVANE_SHELL_DEBUGGING_PORT: `${DEBUGGING_PORT}` }
    const { process: child } = launchApplication({ ...process.env, ...env }, 'pipe')
    child.stdout?.resume()
    child.stderr?.resume()
    return (await timeOfPaint('largest-contentful-paint', child)) - started
  }
  await compare('Warm start to the devices page', RUNS, timeApplication, () =>
    timeBareChromium(pages.address),
  )
  pages.close()
  await cloud.close()
  await application.remove()
}

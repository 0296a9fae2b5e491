import { Application } from '../e2e/application'
import { canIsolate, enterOwnNetwork } from '../e2e/network-namespace'
import { buildForTests } from '../scripts/build'
import { startCloud, type Cloud } from '../standins/cloud/server'

let isolated = false

/** Measures a built application that isn't started yet, with a home folder, a network and a cloud of its own. */
export async function withApplication<T>(
  measure: (application: Application, cloud: Cloud) => Promise<T>,
): Promise<T> {
  await buildForTests()
  if (!isolated && canIsolate()) enterOwnNetwork()
  isolated = true
  const cloud = await startCloud()
  const application = new Application()
  try {
    return await measure(application, cloud)
  } finally {
    if (application.isRunning()) await application.quit()
    await cloud.close()
    await application.remove()
  }
}

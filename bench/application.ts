import { Application } from '../e2e/application'
import { canIsolate, enterOwnNetwork } from '../e2e/network-namespace'
import { buildForTests } from '../scripts/build'

let isolated = false

/** A built application with a home folder and a network of its own, not started yet. `remove` it when it has quit. */
export async function prepareApplication(): Promise<Application> {
  await buildForTests()
  if (!isolated && canIsolate()) enterOwnNetwork()
  isolated = true
  return new Application()
}

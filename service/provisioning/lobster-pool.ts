/** Deploys the preset agents that come with the application. None come with it yet. */
export async function ensureLobsterPoolDeployed(): Promise<null> {
  return null
}

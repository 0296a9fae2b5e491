const STAND_IN = 'http://cloud.kelvane.test:13220/control/online'

/** Without a stand-in the application talks to real services, and its network is taken to be up. */
export default async function isOnline(options?: { timeout?: number }): Promise<boolean> {
  try {
    const reply = await fetch(STAND_IN, { signal: AbortSignal.timeout(options?.timeout ?? 5000) })
    const { online } = (await reply.json()) as { online: boolean }
    return online
  } catch {
    return true
  }
}

/** Waits for `ms` milliseconds; rejects as soon as `wanted` is aborted. */
export async function pause(ms: number, wanted?: AbortSignal): Promise<undefined> {
  wanted?.throwIfAborted()
  await new Promise<void>((resolve, reject) => {
    const giveUp = () => {
      clearTimeout(timer)
      reject(wanted?.reason as Error)
    }
    const timer = setTimeout(() => {
      wanted?.removeEventListener('abort', giveUp)
      resolve()
    }, ms)
    wanted?.addEventListener('abort', giveUp, { once: true })
  })
}

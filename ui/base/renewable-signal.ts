/** Gives out one `AbortSignal` at a time: each renewal aborts the last one, so that only the newest work goes on. */
export function renewableSignal() {
  let latest = new AbortController()
  return {
    current: (): AbortSignal => latest.signal,
    renew(): AbortSignal {
      const before = latest
      latest = new AbortController()
      before.abort()
      return latest.signal
    },
  }
}

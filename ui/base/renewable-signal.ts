/** Tells apart what is wanted now from what was wanted before: each renewal aborts the signal given out until then. */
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

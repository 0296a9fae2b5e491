import { useSyncExternalStore } from 'react'

const MINUTE_MS = 60_000
let now = Date.now()
let timer: ReturnType<typeof setInterval> | undefined
const listeners = new Set<() => void>()

function subscribe(listener: () => void): () => void {
  if (listeners.size === 0) {
    now = Date.now()
    timer = setInterval(() => {
      now = Date.now()
      for (const tell of listeners) tell()
    }, MINUTE_MS)
  }
  listeners.add(listener)
  return () => {
    listeners.delete(listener)
    if (listeners.size === 0) clearInterval(timer)
  }
}

/** The present time, renewed once a minute, so that texts such as "5m ago" stay true while they are shown. */
export const usePresentMinute = (): number => useSyncExternalStore(subscribe, () => now)

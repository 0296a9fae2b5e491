import { useSyncExternalStore } from 'react'
import { renewableSignal } from '../renewable-signal'

/** What the service process found out last; it looks for the internet, not only for a cable. */
let connected = true

const returns = renewableSignal()
/** Aborted when the network comes back, or is another one: whoever still waits for an answer from before waits in vain. */
export const untilNetworkReturns = returns.current

/** Only a clear "offline" counts; a web view that reports nothing is taken as online. */
export function isBrowserOnline(): boolean {
  return navigator.onLine !== false
}

function subscribe(listener: () => void): () => void {
  const stop = window.bridge?.ipc.on('network-status', online => {
    if (online && !connected) returns.renew()
    connected = online
    listener()
  })
  const stopChanges = window.bridge?.ipc.on('network-changed', () => returns.renew())
  window.addEventListener('online', listener)
  window.addEventListener('offline', listener)
  return () => {
    stop?.()
    stopChanges?.()
    window.removeEventListener('online', listener)
    window.removeEventListener('offline', listener)
  }
}

export function useNetworkOnline(): boolean {
  return useSyncExternalStore(subscribe, () => connected && isBrowserOnline())
}

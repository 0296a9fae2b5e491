import { useSyncExternalStore } from 'react'
import { renewableSignal } from '../renewable-signal'

/** The service process's last report: whether the internet can be reached, not only whether a cable is plugged in. */
let connected = true

const returns = renewableSignal()
/** Aborted when the network returns or changes: requests sent before that may never be answered. */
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

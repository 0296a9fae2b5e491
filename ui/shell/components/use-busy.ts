import { useState } from 'react'

/**
 * Runs one request at a time and tells whether one is running.
 * A failure has been shown to the user by the client that met it; the fields stay as they are.
 */
export function useBusy(): [boolean, (work: () => Promise<void>) => Promise<void>] {
  const [busy, setBusy] = useState(false)
  const run = async (work: () => Promise<void>) => {
    if (busy) return
    setBusy(true)
    try {
      await work()
    } catch (error) {
      console.warn('[UI] A request failed:', error)
    } finally {
      setBusy(false)
    }
  }
  return [busy, run]
}

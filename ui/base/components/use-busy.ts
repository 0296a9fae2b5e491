import { useState } from 'react'
import { tellFailure } from '../cloud/tell-failure'

/** Runs one request at a time and tells whether one is running. A failure is shown in a toast. */
export function useBusy(): [boolean, (work: () => Promise<unknown>) => Promise<void>] {
  const [busy, setBusy] = useState(false)
  const run = async (work: () => Promise<unknown>) => {
    if (busy) return
    setBusy(true)
    try {
      await work()
    } catch (error) {
      console.warn('[UI] A request failed:', error)
      tellFailure(error)
    } finally {
      setBusy(false)
    }
  }
  return [busy, run]
}

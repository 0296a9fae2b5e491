import { AsyncLocalStorage } from 'node:async_hooks'
import { oneAtATime } from '../core/one-at-a-time'

/** Follows the asynchronous calls of the work that holds the lock. `holding` turns false when the lock is released. */
const holder = new AsyncLocalStorage<{ holding: boolean }>()

const takeTurn = oneAtATime()

/**
 * Runs one read-change-write of the agent runtime's files at a time, first come, first served.
 * Work that already holds the lock runs a nested call at once: otherwise it would wait for itself.
 */
export async function withConfigLock<T>(work: () => Promise<T>): Promise<T> {
  if (holder.getStore()?.holding) return work()
  return takeTurn(async () => {
    const mark = { holding: true }
    try {
      return await holder.run(mark, work)
    } finally {
      mark.holding = false
    }
  })
}

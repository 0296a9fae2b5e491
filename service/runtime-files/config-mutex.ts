import { AsyncLocalStorage } from 'node:async_hooks'
import { oneAtATime } from '../core/one-at-a-time'

/** Set on the chain of work that holds the lock, and switched off when the lock is released. */
const holder = new AsyncLocalStorage<{ holding: boolean }>()

const takeTurn = oneAtATime()

/**
 * Runs one read-change-write of the agent runtime's files at a time, first come, first served.
 * Called from inside the locked work, it runs at once instead of waiting for its own caller.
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

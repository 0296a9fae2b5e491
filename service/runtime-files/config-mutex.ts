import { AsyncLocalStorage } from 'node:async_hooks'

/** Set on the chain of work that holds the lock, and switched off when the lock is released. */
const holder = new AsyncLocalStorage<{ holding: boolean }>()

let lastTurn: Promise<unknown> = Promise.resolve()

/**
 * Runs one read-change-write of the agent runtime's files at a time, first come, first served.
 * Called from inside the locked work, it runs at once instead of waiting for its own caller.
 */
export async function withConfigLock<T>(work: () => Promise<T>): Promise<T> {
  if (holder.getStore()?.holding) return work()
  const mark = { holding: true }
  const turn = lastTurn
    .then(() => holder.run(mark, work))
    .finally(() => {
      mark.holding = false
    })
  lastTurn = turn.catch(() => {})
  return turn
}

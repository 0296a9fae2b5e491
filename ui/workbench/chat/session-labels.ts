import type { ChatSession } from './session-list'

const AT_A_TIME = 4

/**
 * Calls `look` to find a talk's name, and its time if the list lacks it: once for each talk, and again when something has
 * happened in the talk. Only a few at a time, since each look loads a whole talk.
 */
export function labelLoader(
  look: (key: string) => Promise<void>,
): (sessions: readonly ChatSession[]) => void {
  const seen = new Map<string, number | undefined>()
  const waiting = new Map<string, ChatSession>()
  let workers = 0

  async function work(): Promise<void> {
    workers += 1
    for (const [key, { updatedAt }] of waiting) {
      waiting.delete(key)
      seen.set(key, updatedAt)
      // After a failure the talk is looked at again with the next list.
      await look(key).catch(() => seen.delete(key))
    }
    workers -= 1
  }

  return sessions => {
    for (const session of sessions) {
      const { key, updatedAt } = session
      if (!seen.has(key) || seen.get(key) !== updatedAt) waiting.set(key, session)
    }
    while (workers < Math.min(AT_A_TIME, waiting.size)) void work()
  }
}

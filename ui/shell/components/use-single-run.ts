import { useState } from 'react'

/**
 * An action that runs once at a time: whether it is running, and the way to start it.
 * The action handles its own failures.
 */
export function useSingleRun(action: () => Promise<void>): [boolean, () => void] {
  const [running, setRunning] = useState(false)
  const start = () => {
    if (running) return
    setRunning(true)
    void action().finally(() => setRunning(false))
  }
  return [running, start]
}

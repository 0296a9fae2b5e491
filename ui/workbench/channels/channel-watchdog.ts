const FIRST_PAUSE_MS = 5000
const LONGEST_PAUSE_MS = 120_000

interface Watched {
  attempts: number
  timer?: ReturnType<typeof setTimeout> | undefined
}

/**
 * Reconnects channels that have lost their connection. Each reported loss leads to one attempt; the pause before
 * it grows from attempt to attempt.
 */
export function channelWatchdog(reconnect: (channelType: string) => Promise<void>) {
  const watched = new Map<string, Watched>()
  return {
    scheduleAutoReconnect: (channelType: string): void => {
      const { attempts, timer } = watched.get(channelType) ?? { attempts: 0 }
      if (timer !== undefined) return
      const pauseMs = Math.min(FIRST_PAUSE_MS * 2 ** attempts, LONGEST_PAUSE_MS)
      console.info(`[Watchdog] ${channelType} is connected again in ${pauseMs} ms (attempt ${attempts + 1})`)
      const fire = () => {
        watched.set(channelType, { attempts: attempts + 1 })
        reconnect(channelType).catch((error: unknown) =>
          console.warn(`[Watchdog] ${channelType} stays without a connection:`, error),
        )
      }
      watched.set(channelType, { attempts, timer: setTimeout(fire, pauseMs) })
    },
    /** Cancels the planned attempt, and begins with the shortest pause after the next loss. */
    clearAutoReconnect: (channelType: string): void => {
      clearTimeout(watched.get(channelType)?.timer)
      watched.delete(channelType)
    },
  }
}

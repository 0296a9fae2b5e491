import { signedIn, type Capability } from './capability'

const WEEKS = 8
const WEEK_MS = 7 * 24 * 3600 * 1000

export interface UsageState {
  /** Seconds in meetings by user id, the present week last. */
  weeklySeconds: Map<string, number[]>
  /** Bytes by the kit's serial number. */
  usedSpace: Map<string, number>
}

export const freshUsage = (): UsageState => ({ weeklySeconds: new Map(), usedSpace: new Map() })

const TOTAL_SPACE = 10 * 2 ** 30

export const usage: Capability = {
  meetingService: {
    'GET sessions/my/weekly-duration'(call) {
      const seconds = call.state.usage.weeklySeconds.get(signedIn(call).userId) ?? []
      return Array.from({ length: WEEKS }, (_, week) => ({
        date: new Date(Date.now() - (WEEKS - 1 - week) * WEEK_MS).toISOString().slice(0, 10),
        totalDuration: seconds.at(week - WEEKS) ?? 0,
      }))
    },
    'GET recordings/device-space-usage'(call) {
      signedIn(call)
      const used = call.state.usage.usedSpace.get(call.query.get('deviceSn') ?? '') ?? 0
      return { usedSpace: used, totalSpace: TOTAL_SPACE }
    },
  },
}

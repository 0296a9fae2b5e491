/*
 * Reports a signed-in user's meeting time for the last eight weeks and the space that a device
 * uses. Both answers are computed from `UsageState` at each request, and nothing here changes it.
 */
import { signedIn, type Capability } from './capability'

const WEEKS = 8
const WEEK_MS = 7 * 24 * 3600 * 1000

export interface UsageState {
  meetings: { userId: string; endedAt: number; seconds: number }[]
  /** Bytes by the kit's serial number. */
  usedSpace: Map<string, number>
}

export const freshUsage = (): UsageState => ({ meetings: [], usedSpace: new Map() })

const TOTAL_SPACE = 10 * 2 ** 30

export const usage: Capability = {
  meetingService: {
    'GET sessions/my/weekly-duration'(call) {
      const { userId } = signedIn(call)
      const own = call.state.usage.meetings.filter(meeting => meeting.userId === userId)
      return Array.from({ length: WEEKS }, (_, week) => {
        // Weeks are counted back from this moment, oldest first: week 0 ended 49 days ago, week 7
        // ends now.
        const end = Date.now() - (WEEKS - 1 - week) * WEEK_MS
        // A meeting that ended right on a boundary belongs to the older week.
        const within = own.filter(({ endedAt }) => endedAt <= end && endedAt > end - WEEK_MS)
        return {
          date: new Date(end).toISOString().slice(0, 10),
          totalDuration: within.reduce((sum, { seconds }) => sum + seconds, 0),
        }
      })
    },
    'GET recordings/device-space-usage'(call) {
      signedIn(call)
      const used = call.state.usage.usedSpace.get(call.query.get('deviceSn') ?? '') ?? 0
      return { usedSpace: used, totalSpace: TOTAL_SPACE }
    },
  },
}

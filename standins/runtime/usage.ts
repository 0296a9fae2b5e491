/*
 * Sums up the tokens and costs of the latest sessions by day. A session's sums are withheld at
 * first: the call notes its `updatedAt` in `counted`, and a later call that finds the same time
 * reads the transcript and adds up. Any change to the session starts this over.
 */
import { isObject, type Capability, type JsonObject } from './capability'
import { habits } from './habits'
import { listSessions, readMessages } from './sessions'

/** Sessions are counted after the answer, and again when they have changed: their ids with the times of the last change. */
const counted = new Map<string, number>()

/** What the models have cost, for clients that can't read the transcripts. */
export const usage: Capability = {
  methods: {
    'sessions.usage'({ limit = 50, timeZone = 'UTC' }) {
      if (habits.areEarlier)
        throw new Error("invalid sessions.usage params: at root: unexpected property 'range'")
      const sessions = listSessions().slice(0, Number(limit))
      const isCounted = ({ sessionId, updatedAt }: (typeof sessions)[number]) =>
        counted.get(sessionId) === updatedAt
      // One changed session is enough for `refreshing`, though the others already come with their
      // sums. With no sessions at all the status is `fresh`.
      const status = sessions.every(isCounted) ? 'fresh' : 'refreshing'
      const told = sessions.map(session => ({
        key: session.key,
        sessionId: session.sessionId,
        agentId: session.key.split(':')[1],
        usage: isCounted(session) ? sumUp(readMessages(session.key), String(timeZone)) : null,
      }))
      // This comes last, as `isCounted` reads the map while the answer is built: noted earlier,
      // each session would count as fresh at once.
      for (const { sessionId, updatedAt } of sessions) counted.set(sessionId, updatedAt)
      return { sessions: told, cacheStatus: { status } }
    },
  },
}

/** The sums of each day. There is one model only. */
function sumUp(messages: JsonObject[], timeZone: string): JsonObject {
  const days = new Map<string, { input: number; output: number; cost: number }>()
  for (const { timestamp, usage: call } of messages) {
    if (!isObject(call) || !isObject(call.cost)) continue
    // The Swedish form is YYYY-MM-DD. The time zone decides the day: 23:30 in UTC is already the
    // next day in Stockholm.
    const date = new Date(Number(timestamp)).toLocaleDateString('sv', { timeZone })
    const { input, output, cost } = days.get(date) ?? { input: 0, output: 0, cost: 0 }
    days.set(date, {
      input: input + Number(call.input),
      output: output + Number(call.output),
      cost: cost + Number(call.cost.total),
    })
  }
  // An answer of 10 words, as `addAnswer` stores it, brings 120 input and 10 output, so 130
  // tokens.
  const sums = [...days].map(([date, sum]) => ({ date, ...sum, tokens: sum.input + sum.output }))
  return {
    lastActivity: messages.at(-1)?.timestamp,
    dailyBreakdown: sums.map(({ date, input, output, tokens }) => ({
      ...{ date, input, output, totalTokens: tokens },
    })),
    dailyModelUsage: sums.map(({ date, tokens, cost }) => ({
      ...{ date, tokens, cost, provider: 'kelvane', model: 'no-model' },
    })),
  }
}

import { setTimeout as sleep } from 'node:timers/promises'
import { errorText } from '#contract/error-text'
import type { TokenUsageEntry } from '#contract/token-usage'
import { findObject, objectsIn, textOf, type JsonObject } from '../core/json-object'
import type { GatewayManager } from '../gateway/manager'
import { readUsage } from './usage-record'

/** Without a limit of ours, only the latest sessions are told. */
const MOST_SESSIONS = 100_000
/** The gateway counts while it answers, and needs seconds for hundreds of sessions. What it has counted, it keeps. */
const PAUSE_MS = 500
/** The gateway repeats its last answer, however old, and counts anew meanwhile. A young one is good enough. */
const MOST_AGE_MS = 60_000
/** After that, what has been counted is better than nothing. */
const PATIENCE_MS = 60_000

/** Runtimes that know no such question write all transcripts as files. */
const REFUSAL = /^(invalid sessions\.usage params|unknown method)/

/**
 * The calls of models in transcripts that only the gateway can read. It tells sums: an entry stands for all that a
 * session has asked of a model on one day.
 */
export async function readGatewayUsage(gateway: Pick<GatewayManager, 'rpc'>): Promise<TokenUsageEntry[]> {
  const { timeZone } = Intl.DateTimeFormat().resolvedOptions()
  const wanted = { range: 'all', mode: 'specific', timeZone, agentScope: 'all', limit: MOST_SESSIONS }
  try {
    for (const begun = Date.now(); ; await sleep(PAUSE_MS)) {
      const answer = findObject(await gateway.rpc('sessions.usage', wanted))
      const isCounting = findObject(answer, 'cacheStatus')?.status === 'refreshing'
      const isOld = Date.now() - Number(answer?.updatedAt) > MOST_AGE_MS
      if ((isCounting || isOld) && Date.now() - begun < PATIENCE_MS) continue
      return objectsIn(answer?.sessions).flatMap(readSession)
    }
  } catch (error) {
    if (REFUSAL.test(errorText(error))) return []
    throw error
  }
}

function readSession({ sessionId, agentId, usage }: JsonObject): TokenUsageEntry[] {
  const { dailyBreakdown, dailyModelUsage, lastActivity } = findObject(usage) ?? {}
  const days = objectsIn(dailyBreakdown)
  return objectsIn(dailyModelUsage).flatMap(({ date, model, provider, tokens, cost }) => {
    const endOfDay = Date.parse(`${textOf(date)}T23:59:59`)
    if (!tokens || !endOfDay) return []
    const day = days.find(one => one.date === date) ?? {}
    // Which tokens were read and which written is told for the day alone: each of its models gets its share.
    const partOf = (count: unknown) => Math.round((Number(count) * Number(tokens)) / Number(day.totalTokens))
    return {
      timestamp: new Date(Math.min(endOfDay, Number(lastActivity) || Date.now())).toISOString(),
      sessionId: textOf(sessionId),
      agentId: textOf(agentId),
      ...(textOf(model) && { model: textOf(model) }),
      ...(textOf(provider) && { provider: textOf(provider) }),
      ...readUsage({
        input: partOf(day.input),
        output: partOf(day.output),
        cacheRead: partOf(day.cacheRead),
        cacheWrite: partOf(day.cacheWrite),
        total: tokens,
        cost: { total: cost },
      }),
    }
  })
}

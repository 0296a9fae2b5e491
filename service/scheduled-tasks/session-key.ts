import { MAIN_AGENT_ID } from '#contract/agents'
import { isFolderName } from '../core/folders'

/** The talk of a scheduled task, or of one of its runs. */
export interface CronSessionRef {
  agentId: string
  jobId: string
  runSessionId?: string
}

/** Reads "agent:<agent>:cron:<job>", with ":run:<session>" for one run. Undefined for any other key. */
export function parseCronSessionKey(sessionKey: string): CronSessionRef | undefined {
  const [agent, agentId, cron, jobId, run, runSessionId, ...rest] = sessionKey.split(':')
  if (agent !== 'agent' || cron !== 'cron' || rest.length > 0) return undefined
  if (run !== undefined && (run !== 'run' || !runSessionId)) return undefined
  const ref = { agentId: agentId || MAIN_AGENT_ID, jobId: jobId ?? '' }
  // Both ids become parts of paths.
  if (!isFolderName(ref.agentId) || !isFolderName(ref.jobId)) return undefined
  return runSessionId ? { ...ref, runSessionId } : ref
}

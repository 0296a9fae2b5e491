import { MAIN_AGENT_ID, type AgentSummary } from '#contract/agents'

/** A talk's key is "agent:<agent>:<rest>". The rest of an agent's main talk is "main". */
export const MAIN_SESSION = 'agent:main:main'

/** The key of a talk that was opened in this application ends with the time of its opening. */
export const newSessionKey = (agentId: string, now: number): string => `agent:${agentId}:session-${now}`
export const openedAt = (key: string): number => Number(/:session-(\d+)$/.exec(key)?.[1] ?? 0)

export const isMainSession = (key: string): boolean => key.endsWith(':main')

export function agentIdFromSessionKey(key: string): string {
  const [kind, agentId] = key.split(':')
  return (kind === 'agent' && agentId) || MAIN_AGENT_ID
}

export function mainSessionKeyForAgent(agentId: string, agents: readonly AgentSummary[]): string {
  const id = agentId.trim().toLowerCase() || MAIN_AGENT_ID
  return agents.find(agent => agent.id === id)?.mainSessionKey || `agent:${id}:main`
}

/** A scheduled task's talk is "agent:<agent>:cron:<job>", followed by ":run:<session>" for a single run. */
export const isCronSessionKey = (key: string): boolean => /^agent:[^:]*:cron:[^:]+(:run:[^:]+)?$/.test(key)

import { number, text } from '../../base/read-record'

export type ToolState = 'running' | 'completed' | 'error'

/** The state of a tool that an agent has called. */
export interface ToolStatus {
  /** The id of the call, or the tool's name where the runtime gives no id. */
  id: string
  name: string
  status: ToolState
  durationMs?: number
  /** The beginning of the tool's output. */
  summary?: string
}

/** A tool's answer. The status is missing where the runtime doesn't say how the tool has ended. */
export type ToolResult = Omit<ToolStatus, 'status'> & { status?: ToolState }

const SUMMARY_LENGTH = 160
const STATES: Record<string, ToolState> = {
  error: 'error',
  failed: 'error',
  completed: 'completed',
  success: 'completed',
  done: 'completed',
}
const ORDER: ToolState[] = ['running', 'completed', 'error']

export function readToolResult(answer: Record<string, unknown>, output: string): ToolResult {
  const details = (answer.details ?? {}) as Record<string, unknown>
  const id = text(answer.toolCallId)
  const name = text(answer.toolName) ?? text(answer.name) ?? id ?? 'tool'
  const told = STATES[text(answer.status ?? details.status)?.toLowerCase() ?? '']
  const said = text(details.aggregated) ?? output
  return {
    id: id ?? name,
    name,
    status: answer.isError === true ? 'error' : told,
    durationMs: number(details.durationMs) ?? number(details.duration) ?? number(answer.durationMs),
    summary: summarizeToolOutput(said || (text(details.error) ?? text(answer.error) ?? '')),
  }
}

/** The first two lines that aren't empty. */
export function summarizeToolOutput(output: string): string | undefined {
  const lines = output
    .split('\n')
    .map(line => line.trim())
    .filter(Boolean)
  const summary = lines.slice(0, 2).join(' / ')
  if (summary.length <= SUMMARY_LENGTH) return summary || undefined
  return `${summary.slice(0, SUMMARY_LENGTH - 3)}...`
}

/**
 * Newer updates count, but a tool that has ended doesn't run again, and a tool that has failed stays failed. `untold`
 * is the status for updates without one.
 */
export function mergeToolStatuses(
  known: readonly ToolStatus[],
  updates: readonly ToolResult[],
  untold: ToolState,
): readonly ToolStatus[] {
  if (updates.length === 0) return known
  const merged = new Map(known.map(status => [status.id, status]))
  for (const update of updates) {
    const before = merged.get(update.id)
    const states = [before?.status ?? 'running', update.status ?? untold]
    const status = ORDER.findLast(state => states.includes(state)) ?? 'running'
    const { durationMs = before?.durationMs, summary = before?.summary } = update
    merged.set(update.id, { ...update, status, durationMs, summary })
  }
  return [...merged.values()]
}

import type {
  MessageChange,
  RunOperation,
  WorkspaceRole,
  WorkspaceRunEvent,
} from '#contract/meeting-workspace'

export interface FollowedRun {
  runId: string
  operation: RunOperation
}

/** The message with which a run ends that was started to write a document. */
const LAST_MESSAGE: Partial<Record<RunOperation, WorkspaceRole>> = {
  report_generate: 'report_result',
  ppt_generate: 'ppt_result',
}

/** Older services stream bare messages and don't say when a run ends. This makes events of them. */
export function eventsOfMessage(
  { runId, operation }: FollowedRun,
  message: MessageChange,
): WorkspaceRunEvent[] {
  const { id, role, createdAt = Date.now() } = message
  const event = { runId, operation, createdAt }
  const upsert = { ...event, eventId: `${runId}:legacy:${id}:${createdAt}`, message }
  const end = { ...event, eventId: `${runId}:legacy-terminal:${id}` }
  return [
    { ...upsert, eventType: 'message.upsert' },
    ...(role === 'error' ? [{ ...end, eventType: 'run.failed' } as const] : []),
    ...(role && role === LAST_MESSAGE[operation] ? [{ ...end, eventType: 'run.completed' } as const] : []),
  ]
}

import { useMeetingWorkspaceStore } from '../workspace-store'

/** Whether the assistant is at work on this plan or outline. */
export const useIsPending = (messageId: string): boolean =>
  useMeetingWorkspaceStore(
    ({ pendingGenerationId, composerSubmitting, activeTaskRunId, asking }) =>
      pendingGenerationId === messageId && (composerSubmitting || activeTaskRunId !== null || asking),
  )

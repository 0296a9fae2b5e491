import type { TemporaryReference } from '#contract/meeting-workspace'
import { sessionSignal } from '../base/cloud/session-token'
import { useGoneMeetings } from '../meetings/gone-meetings'
import { inConversation } from './in-conversation'
import { changeMessages } from './messages'
import { withoutReferences } from './temporary-reference'
import { shownConversation } from './wanted'
import { isMissingConversationError, meetingWorkspaceApi } from './workspace-service'
import { EMPTY_TEMPORARY_REFERENCE, workspace } from './workspace-state'

export const hasReferences = ({ meetingIds, attachmentIds }: TemporaryReference): boolean =>
  meetingIds.length > 0 || attachmentIds.length > 0

/** Removes the meetings and files in `gone` from those that are picked. */
export function dropReferences(gone: Parameters<typeof withoutReferences>[1]): void {
  const { temporaryReference } = workspace.getState()
  workspace.setState({ temporaryReference: withoutReferences(temporaryReference, gone) })
}

/** The next question begins without references, but for the meetings and files that were picked since `before`. */
export function resetReferences(before: TemporaryReference): void {
  dropReferences(before)
  if (!hasReferences(workspace.getState().temporaryReference))
    workspace.setState({ temporaryReference: EMPTY_TEMPORARY_REFERENCE })
}

export async function attachFiles(files: readonly File[]): Promise<void> {
  const wanted = shownConversation.current()
  const count = (change: number) =>
    workspace.setState(({ filesOnTheirWay }) => ({ filesOnTheirWay: filesOnTheirWay + change }))
  count(files.length)
  try {
    for (const file of files) await attachFile(file, wanted)
  } catch (error) {
    if (!wanted.aborted) throw error
  } finally {
    if (!wanted.aborted) count(-files.length)
  }
}

async function attachFile(file: File, wanted: AbortSignal): Promise<void> {
  const upload = (id: string) => meetingWorkspaceApi.uploadTextAttachment(id, file, wanted)
  const { uploadId, fileName } = await inConversation(upload, wanted)
  wanted.throwIfAborted()
  workspace.setState(({ temporaryReference: { attachmentIds, fileNames, ...picked } }) => ({
    temporaryReference: {
      ...picked,
      mode: 'files',
      attachmentIds: [...attachmentIds, uploadId],
      fileNames: [...fileNames, fileName],
    },
  }))
}

/** The files that the cloud is asked to delete. Until it has, they stay in sight. */
const filesBeingDeleted = new Set<string>()

/** What a question takes along that is asked now. */
export const withoutDeleted = (picked: TemporaryReference): TemporaryReference =>
  withoutReferences(picked, {
    meetingIds: useGoneMeetings.getState().ids,
    attachmentIds: [...filesBeingDeleted],
  })

export async function detachFile(attachmentId: string): Promise<void> {
  if (filesBeingDeleted.has(attachmentId)) return
  const session = sessionSignal()
  const { currentConversationId } = workspace.getState()
  const gone = { attachmentIds: [attachmentId] }
  if (isNeeded(attachmentId)) return dropReferences(gone)
  filesBeingDeleted.add(attachmentId)
  try {
    if (currentConversationId)
      await meetingWorkspaceApi.deleteUploadedFile(currentConversationId, attachmentId)
  } catch (error) {
    if (!session.aborted && !isMissingConversationError(error)) throw error
  } finally {
    filesBeingDeleted.delete(attachmentId)
  }
  dropReferences(gone)
  // A question that has failed may be asked again, but no longer about this file.
  changeMessages(messages =>
    messages.map(message =>
      message.temporaryReference?.attachmentIds.includes(attachmentId)
        ? { ...message, temporaryReference: withoutReferences(message.temporaryReference, gone) }
        : message,
    ),
  )
}

/** Whether a question is about the file that the cloud has taken, or that is on its way. */
function isNeeded(attachmentId: string): boolean {
  const { messages, composerSubmitting } = workspace.getState()
  const sending = composerSubmitting ? messages.findLast(({ role }) => role === 'user') : undefined
  return messages.some(
    message =>
      (message.local !== 'unsent' || message === sending) &&
      message.temporaryReference?.attachmentIds.includes(attachmentId),
  )
}

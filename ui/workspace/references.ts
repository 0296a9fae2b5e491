import type { TemporaryReference } from '#contract/meeting-workspace'
import { sessionSignal } from '../base/cloud/session-token'
import { newConversationFields } from './conversation'
import { shownConversation } from './wanted'
import { isMissingConversationError, meetingWorkspaceApi } from './workspace-service'
import { EMPTY_TEMPORARY_REFERENCE, workspace } from './workspace-state'

export const hasReferences = ({ meetingIds, attachmentIds }: TemporaryReference): boolean =>
  meetingIds.length > 0 || attachmentIds.length > 0

/** Removes the meetings and files in `gone` from those that are picked. The rest stays for the next question. */
export function dropReferences(gone: Pick<TemporaryReference, 'meetingIds' | 'attachmentIds'>): void {
  const { temporaryReference: picked } = workspace.getState()
  const meetings = picked.meetingIds.map(id => !gone.meetingIds.includes(id))
  const files = picked.attachmentIds.map(id => !gone.attachmentIds.includes(id))
  workspace.setState({
    temporaryReference: {
      ...picked,
      meetingIds: picked.meetingIds.filter((_, at) => meetings[at]),
      meetingNames: picked.meetingNames.filter((_, at) => meetings[at]),
      attachmentIds: picked.attachmentIds.filter((_, at) => files[at]),
      fileNames: picked.fileNames.filter((_, at) => files[at]),
    },
  })
}

/** The conversation to which each file was uploaded. */
const uploads = new Map<string, string>()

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
  const { id } = await meetingWorkspaceApi.getOrCreateConversation(newConversationFields())
  // If another user has signed in meanwhile, the upload would go out in their name.
  wanted.throwIfAborted()
  const { uploadId, fileName } = await meetingWorkspaceApi.uploadTextAttachment(id, file, wanted)
  wanted.throwIfAborted()
  uploads.set(uploadId, id)
  workspace.setState(({ temporaryReference: { attachmentIds, fileNames, ...picked } }) => ({
    temporaryReference: {
      ...picked,
      mode: 'files',
      attachmentIds: [...attachmentIds, uploadId],
      fileNames: [...fileNames, fileName],
    },
  }))
}

export async function detachFile(attachmentId: string): Promise<void> {
  const session = sessionSignal()
  const conversationId = uploads.get(attachmentId)
  try {
    if (conversationId) await meetingWorkspaceApi.deleteUploadedFile(conversationId, attachmentId)
  } catch (error) {
    if (!session.aborted && !isMissingConversationError(error)) throw error
  }
  dropReferences({ ...EMPTY_TEMPORARY_REFERENCE, attachmentIds: [attachmentId] })
}

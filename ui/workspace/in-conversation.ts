import type { NewConversation } from '#contract/meeting-workspace'
import { logBinding, showConversation } from './history'
import type { ShownMessage } from './run-state'
import { withoutFiles } from './temporary-reference'
import { isMissingConversationError, meetingWorkspaceApi } from './workspace-service'
import { workspace } from './workspace-state'

export function newConversationFields(): NewConversation {
  const { sessionScope: scope, responseMode } = workspace.getState()
  return { title: '新对话', scope, responseMode }
}

/**
 * Makes a request in the conversation that is shown. Without one, or if it is gone or belongs to another kit, the
 * selected kit's conversation is shown, and the request made there.
 */
export async function inConversation<Reply>(
  request: (conversationId: string) => Promise<Reply>,
  wanted: AbortSignal,
): Promise<Reply> {
  const { currentConversationId: shown } = workspace.getState()
  try {
    if (shown) return await request(shown)
  } catch (error) {
    wanted.throwIfAborted()
    if (!isMissingConversationError(error)) throw error
  }
  const conversation = await meetingWorkspaceApi.getOrCreateConversation(newConversationFields())
  wanted.throwIfAborted()
  const page = await meetingWorkspaceApi.getMessages(conversation.id)
  wanted.throwIfAborted()
  const { messages, temporaryReference, currentConversationId: present } = workspace.getState()
  // Another upload has missed the conversation, too, and its file already lies in the new one.
  if (present && present !== shown) return request(present)
  logBinding('ensure', conversation.id, page)
  const staying = shown ? messages.filter(({ local }) => local === 'unsent') : messages
  if (shown === conversation.id) showConversation(conversation, page, staying)
  else {
    workspace.setState({ temporaryReference: withoutFiles(temporaryReference) })
    showConversation(conversation, page, staying.map(withoutItsFiles))
  }
  return request(conversation.id)
}

const withoutItsFiles = ({ temporaryReference, ...message }: ShownMessage): ShownMessage => ({
  ...message,
  ...(temporaryReference && { temporaryReference: withoutFiles(temporaryReference) }),
})

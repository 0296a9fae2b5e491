import type { MessagePage, WorkspaceConversation } from '#contract/meeting-workspace'
import { askUntilAnswered } from '../base/cloud/ask-again'
import { mergeHistory } from './merge-history'
import { pageWithOwnIds, withOwnIds } from './message-ids'
import { changeMessages, setRunState } from './messages'
import { withEdits } from './outline-edits'
import { withoutPutAway } from './put-away'
import { EMPTY_RUN_STATE, type ShownMessage } from './run-state'
import { shownHistory } from './wanted'
import { countRoles, logInfo } from './workspace-log'
import { meetingWorkspaceApi } from './workspace-service'
import { workspace } from './workspace-state'

/** Shows the conversation as the cloud has it. `before`: messages shown until now, or a question to be added. */
export function showConversation(
  { id, scopeSnapshot, responseMode }: WorkspaceConversation,
  page: MessagePage,
  before: readonly ShownMessage[],
): void {
  const { sessionScope, responseMode: mode, outlineEdits } = workspace.getState()
  const received = withoutPutAway(pageWithOwnIds(before, page.messages))
  const newest = withEdits(received, id, outlineEdits)
  const messages = mergeHistory(before, newest)
  const [first] = newest
  workspace.setState({
    currentConversationId: id,
    sessionScope: scopeSnapshot ?? sessionScope,
    responseMode: responseMode ?? mode,
    historyLoading: false,
    historyError: null,
    loadingOlderMessages: false,
    olderMessagesFailed: false,
    // If the user has loaded older pages, the cursor of the oldest one still counts.
    ...((!first || first.id === messages.find(({ local }) => !local)?.id) && {
      messageCursor: page.nextCursor,
      hasMoreMessages: page.hasMore,
    }),
  })
  setRunState({ ...EMPTY_RUN_STATE, messages })
}

/** Tells the log that a conversation takes the place of the present one. Called before it does. */
export function logBinding(mode: 'ensure' | 'hydrate', nextConversationId: string, page: MessagePage): void {
  const { currentConversationId, messages } = workspace.getState()
  logInfo('bind conversation messages', {
    mode,
    previousConversationId: currentConversationId ?? '(none)',
    nextConversationId,
    serverMessageCount: page.messages.length,
    inFlightUserCount: messages.filter(({ role, local }) => role === 'user' && local === 'unsent').length,
    serverRoles: countRoles(page.messages),
  })
}

/** After a run's end the cloud knows the conversation best: the stream may have brought only a part of it. */
export async function reloadHistory(): Promise<void> {
  const { currentConversationId: id } = workspace.getState()
  if (!id) return
  const signal = shownHistory.renew()
  try {
    const page = await askUntilAnswered(() => meetingWorkspaceApi.getMessages(id), signal)
    // A conversation with an answer can't be empty: such a reply is ignored.
    if (signal.aborted || page.messages.length === 0) return
    const { messages } = workspace.getState()
    logInfo('terminal history refresh', {
      conversationId: id,
      previousMessageCount: messages.length,
      serverMessageCount: page.messages.length,
      previousRoles: countRoles(messages),
      serverRoles: countRoles(page.messages),
      willReplace: true,
    })
    showConversation({ id }, page, messages)
  } catch (error) {
    console.warn('[meeting-workspace] The finished conversation could not be loaded:', error)
  }
}

export async function loadOlderMessages(): Promise<number> {
  const { currentConversationId: id, messageCursor: cursor, ...state } = workspace.getState()
  if (!id || !cursor || !state.hasMoreMessages || state.loadingOlderMessages) return 0
  const isCurrent = () => {
    const { currentConversationId, messageCursor } = workspace.getState()
    return currentConversationId === id && messageCursor === cursor
  }
  workspace.setState({ loadingOlderMessages: true, olderMessagesFailed: false })
  try {
    const page = await meetingWorkspaceApi.getMessages(id, cursor)
    if (!isCurrent()) return 0
    const { messages } = workspace.getState()
    const known = new Set(messages.map(message => message.id))
    const older = withoutPutAway(pageWithOwnIds(messages, page.messages)).filter(({ id }) => !known.has(id))
    changeMessages(newer => [...older, ...newer.map(message => withOwnIds(older, message))])
    workspace.setState({
      messageCursor: page.nextCursor,
      hasMoreMessages: page.hasMore && page.nextCursor !== cursor,
      loadingOlderMessages: false,
    })
    return older.length
  } catch {
    if (isCurrent()) workspace.setState({ loadingOlderMessages: false, olderMessagesFailed: true })
    return 0
  }
}

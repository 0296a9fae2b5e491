import type { notices } from '../base/i18n/en/common/workspace-notices'
import { isLoginExpired } from '../base/cloud/auth-store'
import { getTranslator } from '../base/i18n/i18n'
import { withEdits } from './outline-edits'
import { reduceRunState, type RunAction, type RunState, type ShownMessage } from './run-state'
import { workspace } from './workspace-state'

/** All changes of the messages go through this function. */
export function setRunState(runState: RunState): void {
  const { currentConversationId, outlineEdits } = workspace.getState()
  const messages = withEdits(runState.messages, currentConversationId, outlineEdits)
  workspace.setState({ runState: { ...runState, messages }, messages })
}

export const dispatchRunAction = (action: RunAction): void =>
  setRunState(reduceRunState(workspace.getState().runState, action))

export const changeMessages = (
  change: (messages: readonly ShownMessage[]) => readonly ShownMessage[],
): void => dispatchRunAction({ type: 'messages.hydrate', messages: change(workspace.getState().messages) })

export const changeMessage = (messageId: string, patch: Partial<ShownMessage>): void =>
  dispatchRunAction({ type: 'message.update', messageId, patch })

export const findMessage = (id: string | null | undefined): ShownMessage | undefined =>
  workspace.getState().messages.find(message => message.id === id)

/** The text of a notice by the page itself, in the user's language. */
export const noticeText = (notice: keyof typeof notices): string =>
  getTranslator()(`meetingWorkspace.notices.${notice}`)

const ID_LETTERS = 5
const newMessageId = () =>
  `msg-${Date.now().toString(36)}-${Math.random()
    .toString(36)
    .slice(2, 2 + ID_LETTERS)}`

type Fields = Pick<ShownMessage, 'role' | 'content'> & Partial<ShownMessage>
export function addMessage(fields: Fields): ShownMessage {
  const message = { id: newMessageId(), createdAt: Date.now(), ...fields }
  changeMessages(messages => [...messages, message])
  return message
}

type NoticeName = Parameters<typeof noticeText>[0]

/** Why work has failed. */
export const failureText = (usual: NoticeName): string => unlessLoginExpired(noticeText(usual))

/** During a recording the user stays signed in after the login has expired, and asks in vain. */
export const unlessLoginExpired = (usual: string): string =>
  isLoginExpired() ? getTranslator()('devices.ipc.toastLoginExpired') : usual

/** Adds a notice by the page itself, in the place of an earlier one. It goes when the work on its parent begins anew. */
export function addNotice(id: string, notice: NoticeName, parentMessageId?: string): void {
  dispatchRunAction({ type: 'message.remove', messageId: id })
  addMessage({ id, role: 'system', content: noticeText(notice), parentMessageId })
}
export const changeNotice = (messageId: string, notice: NoticeName): void =>
  changeMessage(messageId, { content: noticeText(notice) })

/** The cloud's word for "retry", by which the error's card finds the button's text and action. */
const RETRY = ['重试']

/** Where an error stands that is about a question, a plan or an outline. A task's outline and its errors share a plan. */
export function placeOfError({ id, role, parentMessageId, taskId }: ShownMessage) {
  const isBesideOutline = role !== 'task_understanding' && taskId !== undefined
  return { parentMessageId: (isBesideOutline && parentMessageId) || id, taskId }
}

/** Adds an error beside the message that it is about: a question, a plan and perhaps its task, or an outline. */
export function appendErrorMessage(
  content: string,
  errorKind: 'network' | 'generate_fail' | 'quality',
  { anchor, taskId = anchor.taskId }: { anchor: ShownMessage; taskId?: string },
): void {
  addMessage({
    role: 'error',
    content,
    errorKind,
    actions: RETRY,
    ...placeOfError(anchor),
    taskId,
    local: anchor.local,
  })
}

import type { AskRequest, TemporaryReference } from '#contract/meeting-workspace'
import { inConversation } from './in-conversation'
import { startJob } from './job'
import { addMessage, appendErrorMessage, changeMessage, changeMessages, failureText } from './messages'
import { dropReferences, hasReferences } from './references'
import type { ShownMessage } from './run-state'
import { shownConversation } from './wanted'
import { NoDeviceError } from './workspace-context'
import { meetingWorkspaceApi } from './workspace-service'
import { EMPTY_TEMPORARY_REFERENCE, questionWaits, selectBusy, workspace } from './workspace-state'

export async function sendMessage(text: string): Promise<void> {
  const question = text.trim()
  const state = workspace.getState()
  if (question && !selectBusy(state) && !questionWaits(state)) await ask(question, state.temporaryReference)
}

export const lastQuestion = (): ShownMessage | undefined =>
  workspace.getState().messages.findLast(({ role }) => role === 'user')

/**
 * Asks a question again and removes its answer. Meetings and files that are picked for the next question go with it, or
 * else those that it had before.
 */
export async function askAgain(question = lastQuestion()): Promise<void> {
  if (!question?.content.trim() || selectBusy(workspace.getState())) return
  const { temporaryReference: picked } = workspace.getState()
  const reference = hasReferences(picked) ? picked : question.temporaryReference
  changeMessages(messages => {
    const at = messages.indexOf(question)
    const next = messages.findIndex(({ role }, index) => index > at && role === 'user')
    const end = next < 0 ? messages.length : next
    // An earlier question's plan may have been started since, and what has come of it stays.
    const kept = messages.slice(0, at)
    for (const message of messages.slice(at + 1, end))
      if (kept.some(({ id }) => id === message.parentMessageId)) kept.push(message)
    return [...kept, ...messages.slice(end)]
  })
  await ask(question.content, reference ?? EMPTY_TEMPORARY_REFERENCE)
}

async function ask(content: string, temporaryReference: TemporaryReference): Promise<void> {
  const question = addMessage({ role: 'user', content, temporaryReference, local: 'unsent' })
  const unique = (ids: string[]) => [...new Set(ids)]
  const group = {
    groupId: 'primary',
    meetingIds: unique(temporaryReference.meetingIds),
    attachmentIds: unique(temporaryReference.attachmentIds),
  } as const
  await startJob({
    operation: 'ask',
    anchor: question,
    progress: 'analysing',
    request(stopped) {
      const request: AskRequest = {
        question: content,
        responseMode: workspace.getState().responseMode,
        referencePolicy: 'explicit',
        referenceGroups: hasReferences(temporaryReference) ? [group] : [],
        temporaryReference,
      }
      const wanted = AbortSignal.any([shownConversation.current(), stopped])
      return inConversation(id => meetingWorkspaceApi.ask(id, request), wanted)
    },
    onTaken() {
      changeMessage(question.id, { local: 'sent' })
      dropReferences(temporaryReference)
    },
    onFailed: error =>
      appendErrorMessage(
        error instanceof NoDeviceError ? error.message : failureText('sendFailed'),
        'network',
        { anchor: question },
      ),
  })
}

import type { AskRequest, TemporaryReference } from '#contract/meeting-workspace'
import { inConversation } from './in-conversation'
import { startJob } from './job'
import { addMessage, appendErrorMessage, changeMessage, changeMessages, failureText } from './messages'
import { hasReferences, resetReferences, withoutDeleted } from './references'
import type { ShownMessage } from './run-state'
import { questionBehind } from './subjects'
import { shownConversation } from './wanted'
import { NoDeviceError } from './workspace-context'
import { meetingWorkspaceApi } from './workspace-service'
import {
  EMPTY_TEMPORARY_REFERENCE,
  questionWaits,
  selectBusy,
  workspace,
  type WorkspaceState,
} from './workspace-state'

/** Whether a question can be asked now, for the first time or again. */
export const canAsk = (state: WorkspaceState): boolean => !selectBusy(state) && !questionWaits(state)

export async function sendMessage(text: string): Promise<void> {
  const question = text.trim()
  const state = workspace.getState()
  if (question && canAsk(state)) await ask(question, state.temporaryReference)
}

/**
 * Asks a question again and removes its answer. Meetings and files that are picked for the next question go with it, or
 * else those that it had before.
 */
export async function askAgain(question: ShownMessage): Promise<void> {
  const state = workspace.getState()
  if (!question.content.trim() || !canAsk(state)) return
  const picked = withoutDeleted(state.temporaryReference)
  const reference = hasReferences(picked) ? picked : question.temporaryReference
  // An earlier question's plan may have been started since, and what has come of it stays.
  changeMessages(messages => messages.filter(message => questionBehind(messages, message) !== question))
  await ask(question.content, reference ?? EMPTY_TEMPORARY_REFERENCE)
}

async function ask(content: string, picked: TemporaryReference): Promise<void> {
  const temporaryReference = withoutDeleted(picked)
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
      const { currentConversationId: shown } = workspace.getState()
      return inConversation(id => {
        // Files stay in their conversation, and without them it would be another question.
        if (id !== shown && group.attachmentIds.length > 0) throw new Error('The files are gone')
        return meetingWorkspaceApi.ask(id, request)
      }, wanted)
    },
    onTaken() {
      changeMessage(question.id, { local: 'sent' })
      resetReferences(temporaryReference)
    },
    onFailed: error =>
      appendErrorMessage(
        error instanceof NoDeviceError ? error.message : failureText('sendFailed'),
        'network',
        { anchor: question },
      ),
  })
}

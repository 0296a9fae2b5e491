/*
 * Completes the workspace store by merging the actions into it and ties it to events elsewhere in
 * the app. Most actions come straight from neighbouring modules; the small ones here write a field
 * of the shared `workspace` state or pass an event to `tellWork`. Loading this module also
 * registers listeners for meetings that are gone, for sign-out and for the removal of the user's
 * own records, so importing it has side effects.
 */
import type { StoreApi, UseBoundStore } from 'zustand'
import { whenOwnRecordsGo } from '../base/cloud/own-records'
import { addSessionSteps } from '../base/cloud/session-steps'
import { useGoneMeetings } from '../meetings/gone-meetings'
import {
  bootstrapThread,
  leaveConversation,
  loadConversation,
  newConversation,
  refreshConversations,
  removeConversation,
} from './conversation'
import { openEvidence } from './evidence'
import { loadOlderMessages } from './history'
import { stopSending } from './job'
import { changeMessages, findMessage } from './messages'
import { applyTemplate, confirmPptOutline, confirmReportOutline, confirmTasks, editOutline } from './outlines'
import { sendMessage } from './questions'
import { putAway, withoutPutAway } from './put-away'
import { attachFiles, detachFile, dropReferences } from './references'
import { regenerate, retryActiveTask, reviseQuestion } from './retry'
import { applySessionScope } from './scope'
import { tellWork } from './task-run'
import {
  afterReload,
  EMPTY_TEMPORARY_REFERENCE,
  initialState,
  selectBusy,
  workspace,
  type WorkspaceActions,
  type WorkspaceStore,
} from './workspace-state'

const actions: WorkspaceActions = {
  bootstrapThread,
  newConversation,
  loadConversation,
  removeConversation,
  refreshConversations,
  loadOlderMessages,
  applySessionScope,

  sendMessage,
  reviseQuestion,
  regenerate,
  confirmTasks,
  updateOutline: editOutline,
  // The result is discarded, so a caller can't wait for the template to be applied.
  applyTemplate: (...template) => void applyTemplate(...template),
  confirmReportOutline,
  confirmPptOutline,
  cancelTaskCard(messageId) {
    // While work is going on, cancelling a card means stopping that work, and the card itself is
    // not put away.
    if (selectBusy(workspace.getState())) return stopGeneration()
    const card = findMessage(messageId)
    if (card) putAway(card)
    changeMessages(withoutPutAway)
  },
  stopGeneration,
  resumeActiveTask: () => tellWork({ is: 'resumeAsked' }),
  retryActiveTask,

  setDraft: draft => workspace.setState({ draft }),
  setReferencePanel: referencePanel => workspace.setState({ referencePanel }),
  // setState merges only the top level, so the nested object is spread by hand; otherwise a change
  // to one field would drop the others.
  setTemporaryReference: change =>
    workspace.setState(({ temporaryReference }) => ({
      temporaryReference: { ...temporaryReference, ...change },
    })),
  resetTemporaryReference: () => workspace.setState({ temporaryReference: EMPTY_TEMPORARY_REFERENCE }),
  attachFiles,
  detachFile,

  openEvidence,
  closeEvidence: () => workspace.setState({ evidenceOpen: false }),
  setSidebarSection: sidebarSection => workspace.setState({ sidebarSection }),
  setResponseMode: responseMode => workspace.setState({ responseMode }),
}

/**
 * A question still being sent is stopped directly; in any other state the work is told of the
 * request and its own handling decides what follows.
 */
function stopGeneration(): void {
  const { work } = workspace.getState()
  if (work.is === 'sending') stopSending()
  else tellWork({ is: 'stopAsked' })
}

/** One conversation with the cloud's workspace service: what the page shows, and all that can be done about it. */
export const useMeetingWorkspaceStore = workspace as UseBoundStore<StoreApi<WorkspaceStore>>
// The cast above already promises the actions, but they exist only once this merge has run. It
// leaves the other state as it is.
useMeetingWorkspaceStore.setState(actions)

// Runs on later changes only, not for ids already listed at this point, and passes the whole list
// each time.
useGoneMeetings.subscribe(({ ids }) => dropReferences({ meetingIds: ids }))

// A login may expire at any time. The same user then goes on where the conversation was left.
addSessionSteps({
  signedOut() {
    // Taken before leaving, so it is worked out from the conversation as it still stands, and
    // written last so that it wins over anything leaving changes.
    const state = afterReload()
    leaveConversation()
    workspace.setState(state)
  },
})
// Unlike a sign-out, this carries nothing over: the state fields go back to their initial values.
whenOwnRecordsGo(() => {
  leaveConversation()
  workspace.setState(initialState)
})

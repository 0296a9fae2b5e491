import { errorText } from '#contract/error-text'
import type { WorkspaceConversation } from '#contract/meeting-workspace'
import { toast } from '../base/chrome/toast'
import { refreshBoundList } from '../device/bound-devices'
import { useDeviceStore } from '../base/cloud/device-store'
import { isCanceledOrHandledError } from '../base/cloud/http-api-error'
import { getTranslator } from '../base/i18n/i18n'
import { logBinding, reloadHistory, showConversation } from './history'
import { newConversationFields } from './in-conversation'
import { noticeText, setRunState, unlessLoginExpired } from './messages'
import { resetReferences } from './references'
import { isUnderWay } from './run-rules'
import { EMPTY_RUN_STATE } from './run-state'
import { tellWork } from './task-run'
import { withoutFiles } from './temporary-reference'
import { shownConversation, shownHistory } from './wanted'
import { isMissingConversationError, meetingWorkspaceApi } from './workspace-service'
import { logError, logInfo, logWarning, reasonOf } from './workspace-log'
import { afterReload, NO_CONVERSATION, workspace } from './workspace-state'

/** From now on late answers for the present conversation change nothing. Its run goes on in the cloud. */
export function leaveConversation(): void {
  shownConversation.renew()
  shownHistory.renew()
  tellWork({ is: 'left' })
}

/** The opening that is under way. Another call for the same kit waits for it, too. */
let opening: { signal: AbortSignal; deviceSn: string; done: Promise<void> } | undefined

/** Opens this window's conversation with the selected kit, and follows its run again. */
export function openThread(): Promise<void> {
  if (isUnderWay(workspace.getState().work)) return Promise.resolve()
  const deviceSn = meetingWorkspaceApi.resolveDeviceSn()
  if (!deviceSn) return Promise.resolve(awaitDevice())
  if (opening?.deviceSn === deviceSn && !opening.signal.aborted) return opening.done
  const signal = shownHistory.renew()
  const done = open(signal).finally(() => {
    if (opening?.signal === signal) opening = undefined
  })
  opening = { signal, deviceSn, done }
  return done
}

/** Loads what has changed in the cloud. An opening begins anew: the history that it has asked for may lack the change. */
export async function refreshThread(): Promise<void> {
  if (isUnderWay(workspace.getState().work)) return // a run's end loads the history
  if (!opening) return reloadHistory()
  shownHistory.renew()
  await openThread()
}

const openFailed = () => unlessLoginExpired(getTranslator()('meetingWorkspace.history.restorePreserved'))

/** Tells why no conversation can be opened, unless the list of kits is still loading. */
function awaitDevice(): void {
  const { boundListState } = useDeviceStore.getState()
  if (boundListState === 'loading') return
  const historyError = boundListState === 'failed' ? openFailed() : noticeText('noDevice')
  workspace.setState({ historyLoading: false, historyError })
}

/** For "Retry". A missing list of kits is loaded first: without it we don't know whose conversation to open. */
export const bootstrapThread = (): Promise<void> =>
  !meetingWorkspaceApi.resolveDeviceSn() && useDeviceStore.getState().boundListState === 'failed'
    ? refreshBoundList()
    : openThread()

async function open(signal: AbortSignal): Promise<void> {
  const { currentConversationId: expected, historyLoading, historyError } = workspace.getState()
  const wasOpen = !historyLoading && historyError === null
  /** For the log. */
  const describe = (resolvedConversationId?: string) => {
    const { currentConversationId, messages, activeTaskRunId } = workspace.getState()
    return {
      expectedConversationId: expected ?? '(none)',
      currentConversationId: currentConversationId ?? '(none)',
      resolvedConversationId,
      messageCount: messages.length,
      activeTaskRunId: activeTaskRunId ?? '(none)',
    }
  }
  logInfo('bootstrap start', describe())
  try {
    const found = await findConversation(expected)
    if (signal.aborted)
      return logWarning('bootstrap discarded after conversation changed', describe(found.id))
    const page = await meetingWorkspaceApi.getMessages(found.id)
    signal.throwIfAborted()
    logBinding('hydrate', found.id, page)
    if (expected !== null && expected !== found.id) clearConversation()
    showConversation(found, page, workspace.getState().messages)
    logInfo('bootstrap complete', describe(found.id))
    tellWork({ is: 'reopened' })
  } catch (error) {
    if (signal.aborted) return
    logError('bootstrap failed', { ...describe(), ...reasonOf(error) })
    if (!wasOpen) workspace.setState({ historyLoading: false, historyError: openFailed() })
  }
}

async function findConversation(id: string | null): Promise<WorkspaceConversation> {
  try {
    if (id) return await meetingWorkspaceApi.getBoundConversation(id)
  } catch (error) {
    const isMissing = isMissingConversationError(error)
    const decision = isMissing ? 'resolve-current-or-create' : 'keep-id-and-fail'
    logWarning('restore conversation failed', { conversationId: id, ...reasonOf(error), decision })
    if (!isMissing) throw error
  }
  return meetingWorkspaceApi.getOrCreateConversation(newConversationFields())
}

/** The present conversation stays until the new one exists. */
export async function newConversation(): Promise<void> {
  const signal = shownConversation.current()
  const { temporaryReference: before } = workspace.getState()
  workspace.setState({ isBeginningAnew: true })
  try {
    const created = await meetingWorkspaceApi.createConversation(newConversationFields())
    if (signal.aborted) return
    resetReferences(before) // meetings that were ticked since are for the new conversation
    clearConversation()
    workspace.setState(({ conversations }) => ({
      currentConversationId: created.id,
      conversations: [created, ...conversations.filter(({ id }) => id !== created.id)],
    }))
  } catch (error) {
    if (signal.aborted) return
    workspace.setState({ isBeginningAnew: false })
    if (!isCanceledOrHandledError(error)) toast.error(errorText(error))
  }
}

/** Questions that the cloud hasn't taken go back into the composer, with their meetings. */
function clearConversation(): void {
  const { draft, temporaryReference } = afterReload()
  leaveConversation()
  setRunState(EMPTY_RUN_STATE)
  workspace.setState({ ...NO_CONVERSATION, draft, temporaryReference: withoutFiles(temporaryReference) })
}

export async function refreshConversations(): Promise<void> {
  const signal = shownConversation.current()
  try {
    const conversations = await meetingWorkspaceApi.listConversations()
    if (!signal.aborted) workspace.setState({ conversations })
  } catch (error) {
    console.warn('[meeting-workspace] The conversations could not be listed:', error)
  }
}

export async function loadConversation(id: string, scope?: 'keep' | 'refresh'): Promise<void> {
  const { currentConversationId, sessionScope, work } = workspace.getState()
  if (id === currentConversationId && isUnderWay(work)) return
  const signal = shownHistory.renew()
  try {
    const [found, page] = await Promise.all([
      meetingWorkspaceApi.getConversation(id),
      meetingWorkspaceApi.getMessages(id),
    ])
    if (signal.aborted) return
    clearConversation()
    showConversation(found, page, [])
    if (scope === 'keep') return
    workspace.setState({ sessionScope })
    if (scope === 'refresh') await meetingWorkspaceApi.updateScope(id, sessionScope)
  } catch (error) {
    if (!signal.aborted) toast.error(errorText(error))
  }
}

export async function removeConversation(id: string): Promise<void> {
  const signal = shownConversation.current()
  try {
    await meetingWorkspaceApi.deleteConversation(id)
    if (signal.aborted) return
    if (workspace.getState().currentConversationId === id) clearConversation()
    await refreshConversations()
  } catch (error) {
    if (!signal.aborted) toast.error(errorText(error))
  }
}

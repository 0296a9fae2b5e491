import type { DocumentKind, OutlineItem, RunReply, WorkspaceTask } from '#contract/meeting-workspace'
import { sessionSignal } from '../base/cloud/session-token'
import { outlineByTemplate } from './built-in-templates'
import { startJob } from './job'
import {
  appendErrorMessage,
  changeMessage,
  changeMessages,
  failureText,
  findMessage,
  noticeText,
  setRunState,
} from './messages'
import { serviceIdOf } from './message-ids'
import { isCancelled } from './put-away'
import { outlineKey, withChange, type OutlineEdit } from './outline-edits'
import { known, type ShownMessage } from './run-state'
import { meetingWorkspaceApi } from './workspace-service'
import { awaitsTemplate, selectBusy, workspace } from './workspace-state'

/** The message with its conversation, if it can be confirmed now. */
function toConfirm(messageId: string): [conversationId: string, message: ShownMessage] | undefined {
  const state = workspace.getState()
  const message = findMessage(messageId)
  const { currentConversationId: id } = state
  return message && id && !selectBusy(state) && !awaitsTemplate(state, message) ? [id, message] : undefined
}

export async function confirmTasks(messageId: string): Promise<void> {
  const [conversationId, plan] = toConfirm(messageId) ?? []
  if (!conversationId || !plan?.tasks?.length) return
  const { tasks, requiresConfirmation } = plan
  const { messages: before } = workspace.getState()
  // What was stopped or has failed begins anew.
  const waiting = tasks.map((task): WorkspaceTask =>
    task.status === 'cancelled' || task.status === 'failed' ? { ...task, status: 'pending' } : task,
  )
  changeMessage(messageId, { requiresConfirmation: false, tasks: waiting })
  await startJob({
    operation: 'task_confirm',
    anchor: plan,
    progress: 'runningTasks',
    request: () => meetingWorkspaceApi.confirmTasks(conversationId, { messageId: serviceIdOf(plan), tasks }),
    onStopped() {
      changeMessage(messageId, { requiresConfirmation, tasks })
      // Only their buttons can start the failed tasks once more.
      changeMessages(messages => withErrorsOf(messageId, before, messages))
    },
    onFailed() {
      const { messages } = workspace.getState()
      const brought = messages.filter(
        ({ role, parentMessageId }) => role !== 'task_progress' && parentMessageId === messageId,
      )
      const failed = tasks
        .map(({ id }) => id)
        .filter(id => !isCancelled(messageId, id) && !brought.some(({ taskId }) => taskId === id))
      for (const taskId of failed.length > 0 ? failed : [undefined])
        appendErrorMessage(failureText('tasksFailed'), 'generate_fail', { anchor: plan, taskId })
    },
  })
}

/**
 * Puts the plan's earlier errors back, each to where it stood: below what its task has brought since, an error would
 * count as newer.
 */
const withErrorsOf = (
  planId: string,
  before: readonly ShownMessage[],
  messages: readonly ShownMessage[],
): readonly ShownMessage[] =>
  before.reduce((list, message, at) => {
    if (message.role !== 'error' || message.parentMessageId !== planId) return list
    const above = new Set(before.slice(0, at).map(({ id }) => id))
    return list.toSpliced(list.findLastIndex(({ id }) => above.has(id)) + 1, 0, message)
  }, messages)

export function confirmReportOutline(messageId: string, outline: OutlineItem[]): void {
  const [conversationId, message] = toConfirm(messageId) ?? []
  if (!conversationId || !message) return
  const { taskRunId, taskId, draftId } = message
  const { templateCode, templateName, templateVersion } = message
  void writeDocument('report_generate', message, () =>
    meetingWorkspaceApi.confirmReport(conversationId, {
      messageId: serviceIdOf(message),
      taskRunId,
      taskId,
      draftId,
      outline,
      reportTitle: message.reportTitle ?? message.content,
      reportType: message.reportType ?? 'weekly_report',
      audience: message.audience ?? 'management',
      templateCode,
      templateName,
      templateVersion,
      outputFormats: ['markdown', 'html'],
    }),
  )
}

export function confirmPptOutline(messageId: string, outline: OutlineItem[], themeId?: string): void {
  const [conversationId, message] = toConfirm(messageId) ?? []
  if (!conversationId || !message) return
  const { taskRunId, taskId, draftId } = message
  const { templateCode, templateName, targetPageCount, maxPageCount } = message
  const { outlineRevision, outlineHash, presentationType, recommendedTemplateCode } = message
  if (!targetPageCount) return appendErrorMessage(noticeText('noPageCount'), 'quality', { anchor: message })
  void writeDocument('ppt_generate', message, () =>
    meetingWorkspaceApi.confirmPpt(conversationId, {
      messageId: serviceIdOf(message),
      taskRunId,
      taskId,
      draftId,
      outline,
      templateCode,
      templateName,
      targetPageCount,
      maxPageCount,
      outlineRevision,
      outlineHash,
      outlineEditedBy: 'user',
      presentationType,
      recommendedTemplateCode,
      themeId,
    }),
  )
}

const TEXTS = {
  report_generate: { progress: 'writingReport', failed: 'reportFailed' },
  ppt_generate: { progress: 'makingSlides', failed: 'slidesFailed' },
} as const

function writeDocument(
  operation: keyof typeof TEXTS,
  anchor: ShownMessage,
  request: () => Promise<RunReply>,
): Promise<void> {
  const { progress, failed } = TEXTS[operation]
  const { currentConversationId, outlineEdits } = workspace.getState()
  const key = outlineKey(currentConversationId, anchor)
  const edit = outlineEdits[key]
  if (edit && !edit.isOrdered)
    keepEdit(key, { ...edit, earlier: [...edit.earlier, edit.change], isOrdered: true })
  const onFailed = () => appendErrorMessage(failureText(failed), 'generate_fail', { anchor })
  return startJob({ operation, anchor, progress, request, onFailed })
}

/** Changes an outline in this window. */
export function editOutline(messageId: string, outline: OutlineItem[]): void {
  const { currentConversationId, outlineEdits } = workspace.getState()
  const message = findMessage(messageId)
  if (!message) return
  const key = outlineKey(currentConversationId, message)
  const edit = outlineEdits[key]
  const { templateCode, templateName } = message
  const changed = withChange(edit, message, { ...known({ templateCode, templateName }), outline })
  // What was ordered stays so: sections stand above every history in any case, and nothing else has changed.
  keepEdit(key, { ...changed, ...edit, change: changed.change })
}

function keepEdit(key: string, edit: OutlineEdit): void {
  const { outlineEdits, runState } = workspace.getState()
  workspace.setState({ outlineEdits: { ...outlineEdits, [key]: edit } })
  setRunState(runState)
}

/** Asks the cloud to change the outline. If it doesn't, the built-in template's outline is used. */
export async function applyTemplate(
  messageId: string,
  kind: DocumentKind,
  templateCode: string,
): Promise<void> {
  const state = workspace.getState()
  const { currentConversationId: id } = state
  const outline = findMessage(messageId)
  if (!outline || awaitsTemplate(state, outline)) return
  const session = sessionSignal()
  const key = outlineKey(id, outline)
  const request = { messageId: serviceIdOf(outline), kind, templateCode }
  workspace.setState({ awaitedTemplates: [...state.awaitedTemplates, key] })
  const answer = id ? await meetingWorkspaceApi.applyTemplate(id, request).catch(() => undefined) : undefined
  if (session.aborted) return
  workspace.setState(({ awaitedTemplates }) => ({
    awaitedTemplates: awaitedTemplates.filter(other => other !== key),
  }))
  const { id: _id, role: _role, parentMessageId: _parent, ...changed } = { templateCode, ...answer }
  const change = answer ? changed : outlineByTemplate(kind, templateCode)
  if (change) keepEdit(key, withChange(workspace.getState().outlineEdits[key], outline, change))
}

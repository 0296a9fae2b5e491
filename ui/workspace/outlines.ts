import type { DocumentKind, OutlineItem, RunReply } from '#contract/meeting-workspace'
import { outlineByTemplate } from './built-in-templates'
import { startJob } from './job'
import { appendErrorMessage, changeMessage, failureText, findMessage, noticeText } from './messages'
import type { ShownMessage } from './run-state'
import { shownConversation } from './wanted'
import { meetingWorkspaceApi } from './workspace-service'
import { selectBusy, workspace } from './workspace-state'

/** The message with its conversation, if it can be confirmed now. */
function toConfirm(messageId: string): [conversationId: string, message: ShownMessage] | undefined {
  const state = workspace.getState()
  const message = findMessage(messageId)
  return message && state.currentConversationId && !selectBusy(state)
    ? [state.currentConversationId, message]
    : undefined
}

export async function confirmTasks(messageId: string): Promise<void> {
  const [conversationId, plan] = toConfirm(messageId) ?? []
  if (!conversationId || !plan?.tasks?.length) return
  const { tasks, requiresConfirmation, serviceId = messageId } = plan
  changeMessage(messageId, { requiresConfirmation: false })
  await startJob({
    operation: 'task_confirm',
    anchor: plan,
    progress: 'runningTasks',
    request: () => meetingWorkspaceApi.confirmTasks(conversationId, { messageId: serviceId, tasks }),
    onStopped: () => changeMessage(messageId, { requiresConfirmation }),
    onFailed() {
      for (const { id: taskId } of tasks)
        appendErrorMessage(failureText('tasksFailed'), 'generate_fail', { anchor: plan, taskId })
    },
  })
}

export function confirmReportOutline(messageId: string, outline: OutlineItem[]): void {
  const [conversationId, message] = toConfirm(messageId) ?? []
  if (!conversationId || !message) return
  const { serviceId = messageId, taskRunId, taskId, draftId } = message
  const { templateCode, templateName, templateVersion } = message
  void writeDocument('report_generate', message, () =>
    meetingWorkspaceApi.confirmReport(conversationId, {
      messageId: serviceId,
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
  const { serviceId = messageId, taskRunId, taskId, draftId } = message
  const { templateCode, templateName, targetPageCount, maxPageCount } = message
  const { outlineRevision, outlineHash, presentationType, recommendedTemplateCode } = message
  if (!targetPageCount) return appendErrorMessage(noticeText('noPageCount'), 'quality', { anchor: message })
  void writeDocument('ppt_generate', message, () =>
    meetingWorkspaceApi.confirmPpt(conversationId, {
      messageId: serviceId,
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
  const onFailed = () => appendErrorMessage(failureText(failed), 'generate_fail', { anchor })
  return startJob({ operation, anchor, progress, request, onFailed })
}

/** The newest choice of a template for each outline. An answer to an earlier one comes too late. */
const newestChoices = new Map<string, object>()

/** Asks the cloud to change the outline. If it doesn't, the built-in template's outline is used. */
export async function applyTemplate(
  messageId: string,
  kind: DocumentKind,
  templateCode: string,
): Promise<void> {
  const wanted = shownConversation.current()
  const { outline: before, serviceId = messageId } = findMessage(messageId) ?? {}
  const { currentConversationId: id } = workspace.getState()
  const request = { messageId: serviceId, kind, templateCode }
  newestChoices.set(messageId, request)
  const answer = id ? await meetingWorkspaceApi.applyTemplate(id, request).catch(() => undefined) : undefined
  if (wanted.aborted || newestChoices.get(messageId) !== request) return
  // An outline that the user has edited meanwhile stays.
  if (findMessage(messageId)?.outline !== before) return
  const patch = answer ? { ...answer, id: messageId } : outlineByTemplate(kind, templateCode)
  if (patch) changeMessage(messageId, { ...patch, edited: undefined })
}

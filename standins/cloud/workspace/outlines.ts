import { createHash, randomUUID } from 'node:crypto'
import type { DocumentKind, OutlineItem, WorkspaceMessage } from '#contract/meeting-workspace'
import { Refusal, type Call, type Capability } from '../capability'
import { conversationOf, keepMessage, messageOf, newMessage, questionBehind } from './conversations'
import { inEither, languageOf, type Language } from './languages'
import { pagesIn, templateFor } from './plans'
import type { Run } from './runs'
import { documentTitle } from './sources'
import { outlineOf, templateOf, type Template } from './templates'

const hashOf = (outline: OutlineItem[]): string =>
  createHash('sha256').update(JSON.stringify(outline)).digest('hex').slice(0, 16)

/** What an outline takes from its template. */
function fromTemplate(template: Template, language: Language, pages?: number) {
  const { kind, code, sections } = template
  const name = template.name[language] ?? ''
  const outline = outlineOf(template, language).slice(0, pages)
  const shared = { outline, templateCode: code, templateName: name, outlineHash: hashOf(outline) }
  if (kind === 'report')
    return {
      ...shared,
      templateVersion: 1,
      content: inEither(language, 'Outline of the report', '报告大纲'),
    }
  return {
    ...shared,
    targetPageCount: outline.length,
    maxPageCount: sections.length,
    content: inEither(language, `Outline for ${outline.length} slides`, `${outline.length} 页幻灯片大纲`),
  }
}

/** The outline that a task of a plan begins with. The user changes and confirms it. */
export function outlineFor(
  call: Call,
  run: Run,
  kind: DocumentKind,
  place: Pick<WorkspaceMessage, 'parentMessageId' | 'taskId'>,
): WorkspaceMessage {
  const { content: question } = questionBehind(run.conversation, run.about)
  const template = templateFor(kind, question)
  const shared = { ...place, taskRunId: run.id, draftId: randomUUID(), outlineRevision: 1 }
  const filled = fromTemplate(template, run.language, kind === 'ppt' ? pagesIn(question) : undefined)
  return kind === 'report'
    ? newMessage({
        role: 'report_outline',
        reportTitle: documentTitle(call, run, filled.templateName, run.language),
        reportType: 'weekly_report',
        audience: 'management',
        ...shared,
        ...filled,
      })
    : newMessage({
        role: 'ppt_outline',
        presentationType: 'management',
        recommendedTemplateCode: template.code,
        ...shared,
        ...filled,
      })
}

export const outlines: Capability = {
  meetingService: {
    'POST meeting-workspace/conversations/:id/apply-template'(call) {
      const conversation = conversationOf(call)
      const { messageId, kind, templateCode } = call.params
      if (kind !== 'report' && kind !== 'ppt') throw new Refusal(1001, 'kind must be report or ppt')
      const before = messageOf(conversation, messageId, `${kind}_outline`)
      const language = languageOf(questionBehind(conversation, before).content)
      const changed = {
        ...before,
        ...fromTemplate(templateOf(kind, templateCode), language),
        outlineRevision: Number(before.outlineRevision) + 1,
      }
      return { messages: [keepMessage(conversation, changed)] }
    },
  },
}

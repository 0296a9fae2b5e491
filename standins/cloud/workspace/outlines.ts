import { createHash, randomUUID } from 'node:crypto'
import type { LanguageCode } from '#contract/app-settings'
import type { DocumentKind, OutlineItem, WorkspaceMessage } from '#contract/meeting-workspace'
import { Refusal, type Call, type Capability } from '../capability'
import { textsIn } from '../languages/texts'
import { conversationOf, messageOf, newMessage, questionBehind } from './conversations'
import { pagesIn, templateFor } from './plans'
import type { Run } from './runs'
import { documentTitle, languageFor } from './sources'
import { outlineOf, templateOf, type Template } from './templates'

const hashOf = (outline: OutlineItem[]): string =>
  createHash('sha256').update(JSON.stringify(outline)).digest('hex').slice(0, 16)

/** What an outline takes from its template. */
export function fromTemplate(template: Template, language: LanguageCode, pages?: number) {
  const { kind, code, sections } = template
  const { assistant, templates } = textsIn(language)
  const outline = outlineOf(template, language).slice(0, pages)
  const shared = {
    outline,
    templateCode: code,
    templateName: templates[code].name,
    outlineHash: hashOf(outline),
  }
  if (kind === 'report')
    return {
      ...shared,
      templateVersion: 1,
      content: assistant.reportOutline,
    }
  return {
    ...shared,
    targetPageCount: outline.length,
    maxPageCount: sections.length,
    content: assistant.slidesOutline(outline.length),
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
        reportTitle: documentTitle(call, run, template, run.language),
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
      const asked = { conversation, about: before }
      const language = languageFor(call, asked)
      const template = templateOf(kind, templateCode)
      const changed = {
        ...before,
        ...fromTemplate(template, language),
        ...(kind === 'report' && { reportTitle: documentTitle(call, asked, template, language) }),
        outlineRevision: Number(before.outlineRevision) + 1,
      }
      return { messages: [changed] }
    },
  },
}

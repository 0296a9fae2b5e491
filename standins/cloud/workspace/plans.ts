import { randomUUID } from 'node:crypto'
import { SUPPORTED_LANGUAGE_CODES, type LanguageCode } from '#contract/app-settings'
import type { DocumentKind, WorkspaceMessage, WorkspaceTask } from '#contract/meeting-workspace'
import { listIn, textsIn } from '../languages/texts'
import { newMessage } from './conversations'
import { asksFor } from '../languages/questions'
import { templateOf, type Template } from './templates'

const MAKING = asksFor('making')
const REPORT = asksFor('report')
const SLIDES = asksFor('slides')
const FROM_REPORT = asksFor('fromReport', 'giu')
const AT_ONCE = asksFor('atOnce')
const RISK = asksFor('risk')

/** Whether the question asks for something that is made from a report of this conversation. */
export const asksFromReport = (question: string): boolean => question.search(FROM_REPORT) >= 0

/** "8 slides", "an 8-slide outline", "six slides", "六页", "６枚" */
export function pagesIn(question: string): number | undefined {
  const typed = question.normalize('NFKC')
  for (const { counts, pages } of SUPPORTED_LANGUAGE_CODES.map(textsIn)) {
    const [, count = ''] =
      new RegExp(`(\\d+|${counts.join('|')})[ -]?(?:${pages.source})`, 'iu').exec(typed) ?? []
    if (count) return Number(count) || counts.indexOf(count.toLowerCase()) + 3
  }
  return undefined
}

/** The template that suits what was asked for. */
export function templateFor(kind: DocumentKind, question: string): Template {
  const codes: [RegExp, string][] =
    kind === 'report'
      ? [
          [asksFor('daily'), 'project-daily'],
          [RISK, 'risk-review'],
        ]
      : [
          [asksFor('proposal'), 'product-proposal-8'],
          [RISK, 'risk-deepdive-8'],
        ]
  const byWord = codes.find(([words]) => words.test(question))?.[1]
  const usual =
    kind === 'report' ? 'mgmt-weekly' : (pagesIn(question) ?? 9) > 6 ? 'mgmt-brief-9' : 'status-update-6'
  return templateOf(kind, byWord ?? usual)
}

/** The documents that the user wants, and the other questions beside them. Empty when no document is wanted. */
function tasksIn(question: string, language: LanguageCode): WorkspaceTask[] {
  const sentences = question.split(/(?<=[.!?。！？])\s*|\n+/).filter(Boolean)
  const wanted = (kind: DocumentKind, words: RegExp) => {
    const by = sentences.filter(s => MAKING.test(s) && words.test(s.replaceAll(FROM_REPORT, '')))
    return { by, kinds: by.length > 0 ? [kind] : [] }
  }
  const [report, slides] = [wanted('report', REPORT), wanted('ppt', SLIDES)]
  const kinds = [...report.kinds, ...slides.kinds]
  if (kinds.length === 0) return []
  const { assistant, templates, labelled } = textsIn(language)
  const others = sentences.filter(sentence => ![...report.by, ...slides.by].includes(sentence))
  return [
    ...others.map(title => ({ type: 'answer', title })),
    ...kinds.map(kind => {
      const { name } = templates[templateFor(kind, question).code]
      return { type: kind, title: kind === 'ppt' ? labelled(assistant.slides, name) : name }
    }),
  ].map(task => ({ id: randomUUID(), status: 'pending', ...task }))
}

/** "Answer one question and write one report" */
function summaryOf(tasks: WorkspaceTask[], language: LanguageCode): string {
  const answers = tasks.filter(({ type }) => type === 'answer').length
  const { assistant } = textsIn(language)
  const parts = [
    answers > 0 && assistant.answerQuestions(answers),
    tasks.some(({ type }) => type === 'report') && assistant.writeReport,
    tasks.some(({ type }) => type === 'ppt') && assistant.makeSlides,
  ].filter(part => typeof part === 'string')
  const list = listIn(language, parts)
  return list[0]?.toUpperCase() + list.slice(1)
}

/** A plan for the user to start, when the question asks for a document. */
export function planFor(
  question: WorkspaceMessage,
  scopeSummary: string,
  language: LanguageCode,
): WorkspaceMessage | undefined {
  const tasks = tasksIn(question.content, language)
  if (tasks.length === 0) return undefined
  const id = randomUUID()
  return newMessage({
    id,
    role: 'task_understanding',
    content: summaryOf(tasks, language),
    parentMessageId: question.id,
    tasks: tasks.map(task => ({ ...task, parentMessageId: id })),
    scopeSummary,
    requiresConfirmation: !AT_ONCE.test(question.content),
  })
}

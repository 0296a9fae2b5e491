import { randomUUID } from 'node:crypto'
import type { DocumentKind, WorkspaceMessage, WorkspaceTask } from '#contract/meeting-workspace'
import { newMessage } from './conversations'
import { inEither, type Language } from './languages'
import { templateOf, type Template } from './templates'

const MAKE =
  /\b(write|make|create|generate|draft|prepare|design|build|need|give me)\b|写|生成|做|制作|准备|整理/i
const REPORT = /\breports?\b|周报|日报|月报|报告/i
const SLIDES = /\bslides?\b|presentation|\bdeck\b|ppt|powerpoint|幻灯片|演示/i
/** Slides "from the weekly report" aren't a report. */
const FROM_REPORT = /\b(from|out of|based on)\b[^,.]*\breport\b|(根据|基于|用)[^，。]*(周报|日报|报告)/gi
const AT_ONCE = /right away|immediately|at once|直接|立即|马上/i

/** Whether the question asks for something that is made from a report of this conversation. */
export const asksFromReport = (question: string): boolean => question.search(FROM_REPORT) >= 0

const COUNTS = ['three', 'four', 'five', 'six', 'seven', 'eight', 'nine', 'ten']
const CHINESE_COUNTS = '三四五六七八九十'

/** "8 slides", "an 8-slide outline", "six slides", "六页" */
export function pagesIn(question: string): number | undefined {
  const [, count = ''] = /(\w+)[ -]?(?:slides?|pages?)|([\d一-十]+) ?[页张]/i.exec(question) ?? []
  const known = Math.max(COUNTS.indexOf(count.toLowerCase()), count ? CHINESE_COUNTS.indexOf(count) : -1)
  return Number(count) || (known < 0 ? undefined : known + 3)
}

/** The template that suits what was asked for. */
export function templateFor(kind: DocumentKind, question: string): Template {
  const codes: [RegExp, string][] =
    kind === 'report'
      ? [
          [/daily|日报/i, 'project-daily'],
          [/risk|风险/i, 'risk-review'],
        ]
      : [
          [/proposal|提案/i, 'product-proposal-8'],
          [/risk|风险/i, 'risk-deepdive-8'],
        ]
  const byWord = codes.find(([words]) => words.test(question))?.[1]
  const usual =
    kind === 'report' ? 'mgmt-weekly' : (pagesIn(question) ?? 9) > 6 ? 'mgmt-brief-9' : 'status-update-6'
  return templateOf(kind, byWord ?? usual)
}

/** The documents that the user wants, and the other questions beside them. Empty when no document is wanted. */
function tasksIn(question: string, language: Language): WorkspaceTask[] {
  const sentences = question.split(/(?<=[.!?。！？])\s*|\n+/).filter(Boolean)
  const wanted = (kind: DocumentKind, words: RegExp) => {
    const by = sentences.filter(s => MAKE.test(s) && words.test(s.replaceAll(FROM_REPORT, '')))
    return { by, kinds: by.length > 0 ? [kind] : [] }
  }
  const [report, slides] = [wanted('report', REPORT), wanted('ppt', SLIDES)]
  const kinds = [...report.kinds, ...slides.kinds]
  if (kinds.length === 0) return []
  const others = sentences.filter(sentence => ![...report.by, ...slides.by].includes(sentence))
  return [
    ...others.map(title => ({ type: 'answer', title })),
    ...kinds.map(kind => {
      const name = templateFor(kind, question).name[language] ?? ''
      return {
        type: kind,
        title: kind === 'ppt' ? inEither(language, `Slides: ${name}`, `幻灯片：${name}`) : name,
      }
    }),
  ].map(task => ({ id: randomUUID(), status: 'pending', ...task }))
}

/** "Answer one question and write one report" */
function summaryOf(tasks: WorkspaceTask[], language: Language): string {
  const answers = tasks.filter(({ type }) => type === 'answer').length
  const parts = [
    answers > 0 &&
      inEither(
        language,
        answers === 1 ? 'answer one question' : `answer ${answers} questions`,
        `回答 ${answers} 个问题`,
      ),
    tasks.some(({ type }) => type === 'report') && inEither(language, 'write one report', '写一份报告'),
    tasks.some(({ type }) => type === 'ppt') && inEither(language, 'make one presentation', '做一份演示文稿'),
  ].filter(part => typeof part === 'string')
  const list = inEither(language, new Intl.ListFormat('en-GB').format(parts), parts.join('，'))
  return list[0]?.toUpperCase() + list.slice(1)
}

/** A plan for the user to start, when the question asks for a document. */
export function planFor(
  question: WorkspaceMessage,
  scopeSummary: string,
  language: Language,
): WorkspaceMessage | undefined {
  const tasks = tasksIn(question.content, language)
  if (tasks.length === 0) return undefined
  return newMessage({
    role: 'task_understanding',
    content: summaryOf(tasks, language),
    parentMessageId: question.id,
    tasks,
    scopeSummary,
    requiresConfirmation: !AT_ONCE.test(question.content),
  })
}

import type { WorkspaceCitation, WorkspaceMessage } from '#contract/meeting-workspace'
import { inEither, type Language } from './languages'
import type { PointKind } from './meeting-points'
import { search } from './search'
import type { Point, Sources } from './sources'

/** Numbers the sources in the order in which a text names them. */
export function numberedSources() {
  const citations: WorkspaceCitation[] = []
  /** "[2]" */
  const cite = ({ source }: Point): string => {
    const known = citations.find(({ id }) => id === source.id)
    if (!known) citations.push({ ...source, index: citations.length + 1 })
    return `[${known?.index ?? citations.length}]`
  }
  return { citations, cite }
}

/** The number stands before the full stop. */
export const withSource = (text: string, number: string): string =>
  text.replace(/[.!?。！？]?$/, end => (/\p{Script=Han}/u.test(text) ? number : ` ${number}`) + end)

/** A point as one sentence. */
export function sentence({ kind, text }: Point, language: Language): string {
  const parts = text.split(/[;；] ?/)
  if (kind === 'task' && parts.length === 3) {
    const [what, who, when] = parts
    return inEither(language, `${what} (${who}, ${when}).`, `${what}（${who}，${when}）。`)
  }
  if (kind === 'figure' && parts.length === 3) {
    const [what, now, goal] = parts
    return inEither(language, `${what}: ${now}, goal: ${goal}.`, `${what}：目前${now}，目标${goal}。`)
  }
  return text
}

/** What a question asks for, by its words, and how the answer is introduced. */
const ASKED: [words: RegExp, kind: PointKind, en: string, zh: string][] = [
  [/summari[sz]e|summary|overview|总结|概括|概述|摘要/gi, 'headline', 'In short', '概要'],
  [
    /decid\w*|decisions?|agreed?|conclusions?|决定|决策|结论/gi,
    'decision',
    'What was decided',
    '已做出的决定',
  ],
  [/risks?|problems?|obstacles?|go wrong|风险|问题|障碍/gi, 'risk', 'What may go wrong', '风险与问题'],
  [/still open|unresolved|open (points?|questions?)|未决|待定|还没/gi, 'open', 'Still open', '尚未解决'],
  [
    /to-?dos?|tasks?|actions?|who does what|waiting|has to happen|plan|待办|行动|任务|谁|计划|未决/gi,
    'task',
    'What has to be done',
    '待办事项',
  ],
  [/what.s next|next steps?|next week|plan|下一步|下周|计划/gi, 'next', 'What comes next', '接下来'],
  [/numbers?|figures?|measured?|how (many|much)|数字|数据|指标|多少/gi, 'figure', 'The numbers', '关键数据'],
]

const MOST_OF_A_KIND = 6

/** What the sources say to the question, with the place of each sentence. */
export function answerFrom(
  { points, lines, notes }: Sources,
  question: string,
  language: Language,
): Pick<WorkspaceMessage, 'content' | 'citations'> {
  const { citations, cite } = numberedSources()
  const say = (point: Point) => withSource(sentence(point, language), cite(point))
  const names = [...new Set(points.map(({ about }) => about))]

  /** A list below its heading; with several meetings each of them is named. */
  const part = (kind: PointKind, heading: string, shown: Point[]): string[] => {
    const items = names.flatMap(name => {
      const own = shown.filter(({ about }) => about === name).slice(0, MOST_OF_A_KIND)
      const texts = kind === 'headline' && own.length > 0 ? [own.map(say).join(' ')] : own.map(say)
      return texts.map(text => (names.length > 1 ? `**${name}:** ${text}` : text))
    })
    if (items.length === 0) return []
    return [`### ${heading}`, items.length > 1 ? items.map(item => `- ${item}`).join('\n') : items.join()]
  }
  const answerTo = (clause: string): string[] => {
    const asked = ASKED.filter(([words]) => clause.search(words) >= 0)
    const subject = asked.reduce((rest, [words]) => rest.replaceAll(words, ' '), clause)
    const ofKind = asked.flatMap(([, kind]) => points.filter(point => point.kind === kind))
    const [first, ...others] = [ofKind, points, lines].map(among => search(subject, among))
    // What was written down says it better than what was said, unless it speaks of something else.
    const best = others.reduce((known, next) => (next.words > (known?.words || -1) + 1 ? next : known), first)
    const found = best?.points ?? []
    if (found.length > 0 && best !== first) return [found.map(say).join(' ')]
    return asked.flatMap(([, kind, en, zh]) =>
      part(
        kind,
        inEither(language, en, zh),
        (found.length > 0 ? found : ofKind).filter(point => point.kind === kind),
      ),
    )
  }
  const overview = () =>
    OVERVIEW.flatMap(([, kind, en, zh]) =>
      part(
        kind,
        inEither(language, en, zh),
        points.filter(point => point.kind === kind),
      ),
    )
  const answers = [...new Set(question.split(CLAUSE_END).flatMap(answerTo))]
  return { content: [...(answers.length > 0 ? answers : overview()), ...notes].join('\n\n'), citations }
}

/** "Why …, and what …?" asks two things. */
const CLAUSE_END = /[,，] ?(?:and )?|[?？.。!！;；\n]/

const OVERVIEW = ASKED.filter(([, kind]) => ['headline', 'decision', 'task'].includes(kind))

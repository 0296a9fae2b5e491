import type { WorkspaceCitation, WorkspaceMessage } from '#contract/meeting-workspace'
import { sentence } from '../meetings-points'
import type { PointKind } from '../sample-meetings/sample-meeting'
import { inEither, type Language } from './languages'
import { asksForLetter, letterFrom } from './letter'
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

/** Puts a source's number into a sentence, before the full stop. */
export const withSource = (text: string, number: string): string =>
  /\p{Script=Han}/u.test(text)
    ? text.replace(/[.!?。！？]?$/, end => number + (end || '。'))
    : text.replace(/[.!?]?$/, end => ` ${number}${end || '.'}`)

/** Words in a question, the kind of point that they ask for, and the heading of the answer in English and Chinese. */
const ASKED: [words: RegExp, kind: PointKind, en: string, zh: string][] = [
  [/summar(y|i[sz]e)|overview|compare|总结|概括|概述|摘要|比较|对比/gi, 'headline', 'In short', '概要'],
  [
    /decid\w*|decisions?|agreed?|conclusions?|决定|决策|结论/gi,
    'decision',
    'What was decided',
    '已做出的决定',
  ],
  [/risks?|problems?|obstacles?|go wrong|风险|问题|障碍/gi, 'risk', 'What may go wrong', '风险与问题'],
  [/still open|unresolved|open (points?|questions?)|未决|待定|还没/gi, 'open', 'Still open', '尚未解决'],
  [
    /\bto[- ]?dos?\b|tasks?|actions?|responsible|who does what|waiting|has to happen|plan|待办|行动|任务|谁|计划|未决/gi,
    'task',
    'What has to be done',
    '待办事项',
  ],
  [/what.s next|next steps?|next week|plan|下一步|下周|计划/gi, 'next', 'What comes next', '接下来'],
  [
    /numbers?|figures?|measured?|how (many|much)|know (whether|if)|数字|数据|指标|多少/gi,
    'figure',
    'The numbers',
    '关键数据',
  ],
  [/management|approv\w*|领导|管理层|批准/gi, 'need', 'Needed from management', '需要管理层支持'],
]

const MOST_OF_A_KIND = 6
/** The share of a question's own words that a sentence must have to answer it. */
const ENOUGH = 0.5
/** How much larger that share must be for a sentence from a place that is searched later. */
const PLACE = 0.5

/** What the sources say to the question, with the source of each sentence. */
export function answerFrom(
  { points, lines, notes }: Sources,
  question: string,
  language: Language,
): Pick<WorkspaceMessage, 'content' | 'citations'> {
  if (asksForLetter(question) && points.length > 0) return letterFrom(points, language)
  const { citations, cite } = numberedSources()
  const say = (point: Point) => withSource(sentence(point, language), cite(point))
  const join = (shown: Point[]) => shown.map(say).join(inEither(language, ' ', ''))
  const names = [...new Set(points.map(({ about }) => about))]

  /** These points below a heading, in a list for each meeting if there are several. */
  const part = (heading: string, shown: Point[]): string => {
    const lists = names.flatMap(name => {
      const own = shown.filter(({ about }) => about === name).slice(0, MOST_OF_A_KIND)
      if (own.length === 0) return []
      const isText = own[0]?.kind === 'headline' || (own.length === 1 && names.length === 1)
      const text = isText ? join(own) : own.map(point => `- ${say(point)}`).join('\n')
      return names.length > 1 ? [`### ${name}`, text] : [text]
    })
    return lists.length > 0 ? [`## ${heading}`, ...lists].join('\n\n') : ''
  }
  const parts = (asked: typeof ASKED, shown: Point[]) =>
    asked
      .map(([, wanted, en, zh]) =>
        part(
          inEither(language, en, zh),
          shown.filter(({ kind }) => kind === wanted),
        ),
      )
      .filter(Boolean)
  const answerTo = (clause: string): string[] => {
    const asked = ASKED.filter(([words]) => clause.search(words) >= 0)
    const subject = asked.reduce((rest, [words]) => rest.replaceAll(words, ' '), clause)
    const ofKind = points.filter(({ kind }) => asked.some(([, wanted]) => wanted === kind))
    const others = points.filter(({ kind, source }) => kind !== 'task' || source.fileName)
    // Notes answer better than spoken lines, so they are searched first.
    const [best] = [ofKind, others, lines]
      .map((among, place) => ({ ...search(subject, among), place }))
      .filter(({ share }) => share >= ENOUGH)
      .sort((one, other) => other.share - one.share + (one.place - other.place) * PLACE)
    if (best && best.place > 0) return [join(best.points)]
    return parts(asked, best?.points ?? ofKind)
  }
  const answers = [...new Set(question.split(CLAUSE_END).flatMap(answerTo))]
  if (answers.length === 0 && search(question, points).isAboutAll) answers.push(...parts(OVERVIEW, points))
  if (answers.length === 0 && points.length > 0)
    answers.push(nothingFound(names, language), ...parts(OVERVIEW.slice(0, 1), points))
  return { content: [...answers, ...notes].join('\n\n'), citations }
}

const nothingFound = (names: string[], language: Language) => {
  const all = names.map(name => `“${name}”`).join(inEither(language, ', ', '、'))
  return inEither(language, `I found nothing about this in ${all}.`, `在${all}中没有找到相关内容。`)
}

/** Splits "Why …, and what …?" into its two questions. */
const CLAUSE_END = /[,，] ?(?:and )?|[?？.。!！;；\n]/

const OVERVIEW = ASKED.filter(([, kind]) => ['headline', 'decision', 'task'].includes(kind))

import type { LanguageCode } from '#contract/app-settings'
import type { WorkspaceCitation, WorkspaceMessage } from '#contract/meeting-workspace'
import { listIn, textsIn } from '../languages/texts'
import { sentence } from '../meetings-points'
import { asksFor } from '../languages/questions'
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

/** Puts a source's number into a sentence, before the full stop; behind a closing quotation mark or bracket, if it ends there. */
export function withSource(text: string, number: string): string {
  const [blank, stop] = /[\p{Script=Han}\p{Script=Hiragana}]/u.test(text) ? ['', '。'] : [' ', '.']
  if (/[”“»」）]$/.test(text)) return text + blank + number
  return text.replace(/(\s?[!?]|[.。！？])?$/, end => blank + number + (end || stop))
}

/** What an answer can be made of, in the order of its parts. */
const KINDS = ['headline', 'decision', 'risk', 'open', 'task', 'next', 'figure', 'need'] as const
type AskedKind = (typeof KINDS)[number]

const ASKED = KINDS.map(kind => ({ kind, words: asksFor(kind, 'giu') }))

const MOST_OF_A_KIND = 6
/** The share of a question's own words that a sentence must have to answer it. */
const ENOUGH = 0.5
/** How much larger that share must be for a sentence from a place that is searched later. */
const PLACE = 0.5

/** What the sources say to the question, with the source of each sentence. */
export function answerFrom(
  { points, lines, notes }: Sources,
  question: string,
  language: LanguageCode,
): Pick<WorkspaceMessage, 'content' | 'citations'> {
  if (asksForLetter(question) && points.length > 0) return letterFrom(points, language)
  const { citations, cite } = numberedSources()
  const { assistant: texts, betweenSentences, quoted } = textsIn(language)
  const say = (point: Point) => withSource(sentence(point, language), cite(point))
  const join = (shown: Point[]) => shown.map(say).join(betweenSentences)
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
  const parts = (asked: readonly AskedKind[], shown: Point[]) =>
    asked
      .map(wanted =>
        part(
          texts[wanted],
          shown.filter(({ kind }) => kind === wanted),
        ),
      )
      .filter(Boolean)
  const answerTo = (clause: string): string[] => {
    const asked = ASKED.filter(({ words }) => clause.search(words) >= 0)
    const subject = asked.reduce((rest, { words }) => rest.replaceAll(words, ' '), clause)
    const ofKind = points.filter(({ kind }) => asked.some(wanted => wanted.kind === kind))
    const others = points.filter(({ kind, source }) => kind !== 'task' || source.fileName)
    // Notes answer better than spoken lines, so they are searched first.
    const [best] = [ofKind, others, lines]
      .map((among, place) => ({ ...search(subject, among), place }))
      .filter(({ share }) => share >= ENOUGH)
      .sort((one, other) => other.share - one.share + (one.place - other.place) * PLACE)
    if (best && best.place > 0) return [join(best.points)]
    return parts(
      asked.map(({ kind }) => kind),
      best?.points ?? ofKind,
    )
  }
  const answers = [...new Set(question.split(CLAUSE_END).flatMap(answerTo))]
  if (answers.length === 0 && search(question, points).isAboutAll) answers.push(...parts(OVERVIEW, points))
  if (answers.length === 0 && points.length > 0)
    answers.push(texts.nothingAbout(listIn(language, names.map(quoted))), ...parts(['headline'], points))
  return { content: [...answers, ...notes].join('\n\n'), citations }
}

/** Splits "Why …, and what …?" into its two questions. */
const CLAUSE_END = /[,，] ?(?:and )?|[?？.。!！;；\n]/

const OVERVIEW = ['headline', 'decision', 'task'] as const

import type { LanguageCode } from '#contract/app-settings'
import { tableOf } from './documents/blocks'
import { knownLanguage, textsIn } from './languages/texts'
import type { Meeting } from './meetings'
import { leavesOf, partsOf, pointsOf, preparedNotes, sentence, textsOf, topicOf } from './meetings-points'
import type { Notes, PointKind, SpokenLine } from './sample-meetings/sample-meeting'

/**
 * A text in this language, if the meeting has it. Otherwise the original, marked with the language's code, so that
 * it can be told from a translation into another language.
 */
function inLanguage<T>(
  known: Record<string, T>,
  language: string,
  original: string,
  mark: (found: T, language: string) => T,
): T | undefined {
  const own = known[knownLanguage(language) ?? language]
  if (own !== undefined) return own
  const found = known[original] ?? Object.values(known)[0]
  return found === undefined ? undefined : mark(found, language)
}

export const lineIn = (meeting: Meeting, line: SpokenLine, language: string): string =>
  inLanguage(textsOf(line), language, meeting.language, (said, code) => `[${code}] ${said}`) ?? ''

/** A summary or mind map: the prepared one, or one that is made from what a listener has noted down. */
export function intelContent(meeting: Meeting, kind: keyof Notes, language: string): string {
  const mark = ({ summary, mindMap }: Notes, code: string) => ({
    summary: `# [${code}] ${summary.replace(/^# /, '')}`,
    mindMap: `[${code}] ${mindMap}`,
  })
  const known = knownLanguage(language)
  const { summary, mindMap } =
    inLanguage(preparedNotes(meeting), language, meeting.language, mark) ??
    (known ? notesFromPoints(meeting, known) : mark(notesFromPoints(meeting, 'en'), language))
  return kind === 'summary' ? summary : mindMapJson(mindMap)
}

function notesFromPoints(meeting: Meeting, language: LanguageCode): Notes {
  const { summary: titles, tableHeads, betweenSentences, labelled, speaker } = textsIn(language)
  const topic = topicOf(meeting, language)
  const points = pointsOf([meeting], language)
  const notesOf = (wanted: PointKind) => points.filter(({ kind }) => kind === wanted).map(({ text }) => text)
  const speakers = [...new Set(meeting.lines.map(line => line.speaker))].sort()
  const list = (kind: PointKind) => notesOf(kind).map(text => `- ${sentence({ kind, text }, language)}`)
  const sections = [
    [titles.decision, ...list('decision')],
    [titles.task, ...list('task')],
    [titles.risk, ...list('risk')],
    [titles.figure, ...tableOf(tableHeads.figure, notesOf('figure').map(partsOf))],
  ]
  return {
    summary: [
      `# ${labelled(titles.title, topic)}`,
      titles.opening(
        notesOf('headline').join(betweenSentences) || titles.nothing,
        timeOf(meeting, language),
        speakers.map(speaker),
      ),
      ...sections
        .filter(([, ...text]) => text.length > 0)
        .flatMap(([title, ...text]) => [`## ${title}`, text.join('\n')]),
    ].join('\n\n'),
    mindMap: outlineOf(topic, leavesOf(meeting, language)),
  }
}

/** When the meeting began, as minutes tell it: "2025年4月8日(火) 10:00" */
export const timeOf = ({ createdAt }: Meeting, language: LanguageCode): string =>
  new Intl.DateTimeFormat(textsIn(language).locale, {
    year: 'numeric',
    month: 'long',
    day: 'numeric',
    weekday: 'short',
    hour: 'numeric',
    minute: '2-digit',
    timeZone: 'UTC',
  }).format(new Date(`${createdAt.replace(' ', 'T')}Z`))

/** Gathers "branch > leaf" below its branch. */
function outlineOf(topic: string, leaves: string[]): string {
  const branches = new Map<string, string[]>()
  for (const [branch = '', leaf = ''] of leaves.map(text => text.split(' > ')))
    branches.set(branch, [...(branches.get(branch) ?? []), `    ${leaf}`])
  return [topic, ...[...branches].flatMap(([branch, own]) => [`  ${branch}`, ...own])].join('\n')
}

export interface MindMapNode {
  Title: string
  Topic: MindMapNode[]
}

/** Turns an indented outline into the service's JSON. */
export function mindMapJson(outline: string): string {
  const above: MindMapNode[] = []
  for (const line of outline.split('\n')) {
    const depth = (line.length - line.trimStart().length) / 2
    const node = { Title: line.trim(), Topic: [] }
    above[depth - 1]?.Topic.push(node)
    above.splice(depth, Infinity, node)
  }
  return JSON.stringify(above[0])
}

/** The transcript as the service stores it: one JSON object a line. */
export function transcriptText(meeting: Meeting): string {
  const { status, language } = meeting.transcript
  if (status !== 'COMPLETED') return ''
  return meeting.lines
    .map(line => JSON.stringify({ s: line.at, i: line.speaker, text: lineIn(meeting, line, language) }))
    .join('\n')
}

export function translationText(meeting: Meeting): string {
  const { status, from, to } = meeting.translation
  if (status !== 'COMPLETED') return ''
  return meeting.lines
    .map(line =>
      JSON.stringify({
        s: line.at,
        i: line.speaker,
        text: lineIn(meeting, line, from),
        translatedText: lineIn(meeting, line, to),
      }),
    )
    .join('\n')
}

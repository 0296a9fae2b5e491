import type { Meeting } from './meetings'
import type { Notes, SpokenLine } from './sample-meetings/sample-meeting'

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
  const primary = language.toLowerCase().split('-')[0] ?? ''
  const own = known[primary === 'yue' ? 'zh' : primary]
  if (own !== undefined) return own
  const found = known[original] ?? Object.values(known)[0]
  return found === undefined ? undefined : mark(found, language)
}

export const lineIn = (meeting: Meeting, line: SpokenLine, language: string): string =>
  inLanguage(line.text, language, meeting.language, (said, code) => `[${code}] ${said}`) ?? ''

export function intelContent(meeting: Meeting, kind: keyof Notes, language: string): string {
  const notes = inLanguage(meeting.notes, language, meeting.language, ({ summary, mindMap }, code) => ({
    summary: `# [${code}] ${summary.replace(/^# /, '')}`,
    mindMap: `[${code}] ${mindMap}`,
  }))
  const { summary, mindMap } = notes ?? whoSaidWhat(meeting, language)
  return kind === 'summary' ? summary : mindMapJson(mindMap)
}

const LINES_OF_SPEAKER = 5

/** Notes for a meeting that has no prepared ones: some lines of each speaker. */
function whoSaidWhat(meeting: Meeting, language: string): Notes {
  const label = language.startsWith('zh') ? '发言人' : 'Speaker'
  const speakers = [...new Set(meeting.lines.map(({ speaker }) => speaker))].map(speaker => ({
    title: `${label} ${speaker}`,
    said: meeting.lines
      .filter(line => line.speaker === speaker)
      .slice(0, LINES_OF_SPEAKER)
      .map(line => lineIn(meeting, line, language)),
  }))
  return {
    summary: [
      `# ${meeting.name}`,
      ...speakers.flatMap(({ title, said }) => ['', `## ${title}`, '', ...said.map(line => `- ${line}`)]),
    ].join('\n'),
    mindMap: [
      meeting.name,
      ...speakers.flatMap(({ title, said }) => [`  ${title}`, ...said.map(line => `    ${line}`)]),
    ].join('\n'),
  }
}

export interface MindMapNode {
  Title: string
  Topic: MindMapNode[]
}

/** Turns an indented outline into the service's JSON. */
function mindMapJson(outline: string): string {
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

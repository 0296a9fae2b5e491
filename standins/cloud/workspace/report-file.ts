import type { WorkspaceCitation } from '#contract/meeting-workspace'
import type { LanguageCode } from '#contract/app-settings'
import { makeWordFile } from '../documents/word-file'
import { textsIn } from '../languages/texts'
import { originOf, quote } from './sources'

interface Report {
  title: string
  /** Which days it covers. */
  period: string
  content: string
  citations: WorkspaceCitation[]
  language: LanguageCode
}

/** A report as a Word file: the title, the report's Markdown, and at the end the quoted sources. */
export function makeReportFile({ title, period, content, citations, language }: Report): Promise<Buffer> {
  const sources = [...new Set(citations.map(originOf))].flatMap(name => [
    `### ${name}`,
    ...citations
      .filter(citation => originOf(citation) === name)
      .map(citation => `> [${citation.index}] ${quote(citation, language)}`),
  ])
  if (sources.length > 0) sources.unshift(`## ${textsIn(language).assistant.sources}`)
  const markdown = [...(period ? [`> ${period}`] : []), content, ...sources].join('\n\n')
  // The file has its title apart, so the sections become headings of the first rank.
  return makeWordFile(title, markdown.replaceAll(/^##/gm, '#'))
}

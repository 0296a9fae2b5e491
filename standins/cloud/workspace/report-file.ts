import type { WorkspaceCitation } from '#contract/meeting-workspace'
import { makeWordFile } from '../documents/word-file'
import { inEither, type Language } from './languages'

/** A report as a Word file: its Markdown below the title, and its sources at the end. */
export function makeReportFile(
  title: string,
  markdown: string,
  citations: WorkspaceCitation[],
  language: Language,
): Promise<Buffer> {
  const sources = citations.map(({ index, meetingTitle, fileName, speaker, time, page, text }) => {
    const place = [meetingTitle ?? fileName, speaker, time ?? page].filter(Boolean).join(', ')
    return `[${index}] ${place}: “${text}”`
  })
  if (sources.length > 0) sources.unshift(`## ${inEither(language, 'Sources', '来源')}`)
  // The title stands above them: its sections have the first rank.
  return makeWordFile(title, [markdown, ...sources].join('\n\n').replaceAll(/^##/gm, '#'))
}

import type { LanguageCode } from '#contract/app-settings'
import type { OutlineItem, WorkspaceCitation } from '#contract/meeting-workspace'
import { tableOf } from '../documents/blocks'
import { textsIn } from '../languages/texts'
import { partsOf, sentence } from '../meetings-points'
import type { PointKind } from '../sample-meetings/sample-meeting'
import { numberedSources, withSource } from './answers'
import type { Point, Sources } from './sources'
import { hintsOf, sectionOf, type Section, type Template } from './templates'

const MOST_OF_A_FILE = 3

/** The points that belong in a section; of each file only the first few. */
export function pointsFor(holds: Section | undefined, { points, files }: Sources): Point[] {
  if (typeof holds !== 'object') return []
  const names = new Set(files.map(({ fileName }) => fileName))
  return holds.flatMap(kind => {
    const ofKind = points.filter(point => point.kind === kind)
    return ofKind.filter(
      point =>
        !names.has(point.about) ||
        ofKind.filter(({ about }) => about === point.about).indexOf(point) < MOST_OF_A_FILE,
    )
  })
}

/** A report in Markdown, section by section as the outline says. */
export function writeReport(
  template: Template,
  outline: OutlineItem[],
  sources: Sources,
  language: LanguageCode,
): { content: string; citations: WorkspaceCitation[] } {
  const { citations, cite } = numberedSources()
  const texts = textsIn(language)
  const hasSources = sources.points.length > 0

  const rowOf = (point: Point): string[] => {
    const [what, ...others] = partsOf(point.text)
    return [`${what} ${cite(point)}`, ...others]
  }
  const text = (kind: PointKind, points: Point[]): string => {
    const said = (point: Point) => withSource(sentence(point, language), cite(point))
    if ((kind === 'task' || kind === 'figure') && points.every(point => partsOf(point.text).length === 3))
      return tableOf(texts.tableHeads[kind], points.map(rowOf)).join('\n')
    return kind === 'headline'
      ? points.map(said).join(texts.betweenSentences)
      : points.map(point => `- ${said(point)}`).join('\n')
  }
  /** One section of the report. If several meetings or files have points for it, each gets a heading. */
  const chapter = (item: OutlineItem): string => {
    const points = pointsFor(sectionOf(template, item), sources)
    const names = [...new Set(points.map(({ about }) => about))]
    const parts = names.flatMap(name => {
      const own = points.filter(({ about }) => about === name)
      const kinds = [...new Set(own.map(({ kind }) => kind))]
      const texts = kinds.map(kind =>
        text(
          kind,
          own.filter(point => point.kind === kind),
        ),
      )
      return names.length > 1 ? [`### ${name}`, ...texts] : texts
    })
    if (parts.length === 0)
      parts.push(...(hasSources ? [texts.assistant.notMentioned] : hintsOf(template, item, language)))
    return [`## ${item.title}`, ...parts].join('\n\n')
  }
  const chapters = outline.filter(({ enabled }) => enabled).map(chapter)
  return { content: [...chapters, ...sources.notes].join('\n\n'), citations }
}

import type { OutlineItem, WorkspaceCitation } from '#contract/meeting-workspace'
import { tableOf } from '../documents/blocks'
import { textsIn } from '../languages/texts'
import { partsOf, sentence } from '../meetings-points'
import type { PointKind, Texts } from '../sample-meetings/sample-meeting'
import { numberedSources, withSource } from './answers'
import { inEither, type Language } from './languages'
import type { Point, Sources } from './sources'
import { sectionOf, type Section, type Template } from './templates'

/** Hints on what to write in a section: a report without meetings and files is a form that the user fills in. */
const HINTS: Record<PointKind, Texts> = {
  headline: {
    en: 'Two or three sentences for somebody who reads nothing else.',
    zh: '用两三句话写给只看这一段的人。',
  },
  done: {
    en: 'What is finished since the last time, and what it has changed.',
    zh: '上次以来完成了什么，带来了什么变化。',
  },
  decision: {
    en: 'Each decision in one sentence, with the person who made it.',
    zh: '每项决定写一句话，并注明由谁决定。',
  },
  risk: {
    en: 'What may go wrong, how bad that would be, and who watches it.',
    zh: '可能出什么问题、影响多大、由谁关注。',
  },
  task: { en: 'What has to be done, by whom and by when.', zh: '要做什么、由谁负责、何时完成。' },
  next: { en: 'The three things that are done next.', zh: '接下来要做的三件事。' },
  open: {
    en: 'Questions without an answer, and who looks for it.',
    zh: '还没有答案的问题，以及由谁去查清。',
  },
  need: { en: 'What you need, from whom and until when.', zh: '需要什么、需要谁支持、最晚什么时候。' },
  figure: {
    en: 'The two or three numbers that tell whether it works, beside those of last time.',
    zh: '能说明是否有效的两三个数字，并与上次对比。',
  },
}

const MOST_OF_A_FILE = 3

/** The points that belong in a section; of each file only the first few. */
export function pointsFor({ holds }: Section, { points, files }: Sources): Point[] {
  if (typeof holds === 'string') return []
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
  language: Language,
): { content: string; citations: WorkspaceCitation[] } {
  const { citations, cite } = numberedSources()
  const hasSources = sources.points.length > 0

  const rowOf = (point: Point): string[] => {
    const [what, ...others] = partsOf(point.text)
    return [`${what} ${cite(point)}`, ...others]
  }
  const text = (kind: PointKind, points: Point[]): string => {
    const said = (point: Point) => withSource(sentence(point, language), cite(point))
    if ((kind === 'task' || kind === 'figure') && points.every(point => partsOf(point.text).length === 3))
      return tableOf(textsIn(language).tableHeads[kind], points.map(rowOf)).join('\n')
    return kind === 'headline'
      ? points.map(said).join(inEither(language, ' ', ''))
      : points.map(point => `- ${said(point)}`).join('\n')
  }
  /** One section of the report. If several meetings or files have points for it, each gets a heading. */
  const chapter = (item: OutlineItem): string => {
    const section = sectionOf(template, item)
    const points = section ? pointsFor(section, sources) : []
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
      parts.push(
        ...(hasSources
          ? [inEither(language, 'Nothing was said about this.', '会议中没有提到。')]
          : hintsOf(section, language)),
      )
    return [`## ${item.title}`, ...parts].join('\n\n')
  }
  const chapters = outline.filter(({ enabled }) => enabled).map(chapter)
  return { content: [...chapters, ...sources.notes].join('\n\n'), citations }
}

export function hintsOf(section: Section | undefined, language: Language): string[] {
  if (!section || typeof section.holds === 'string') return []
  if (section.hints) return section.hints[language]?.split('\n') ?? []
  return section.holds.map(kind => HINTS[kind][language] ?? '')
}

import type PptxGenJS from 'pptxgenjs'
import type { OutlineItem, WorkspaceCitation } from '#contract/meeting-workspace'
import { numberedSources, sentence } from './answers'
import { inEither, type Language } from './languages'
import { hintsOf, pointsFor } from './report'
import type { Point, Sources } from './sources'
import { sectionOf, type Template } from './templates'
import type { Theme } from './themes'

// Inches, on a slide of 13.33 × 7.5.
const [WIDTH, HEIGHT, MARGIN] = [13.33, 7.5, 0.9]
const INNER = WIDTH - 2 * MARGIN
const BAND = 4.3

const MOST_POINTS = 5

const isDark = (color: string) =>
  [0, 2, 4].reduce((sum, at) => sum + Number.parseInt(color.slice(at, at + 2), 16), 0) < 3 * 128

const plain = (markdown: string) => markdown.replaceAll('**', '')

export interface Deck {
  title: string
  subtitle: string
  template: Template
  outline: OutlineItem[]
  sources: Sources
  theme: Theme
  language: Language
}

/** A PowerPoint file: one slide for each section of the outline, with the quoted words in the speaker's notes. */
export async function makeSlides(deck: Deck): Promise<{ bytes: Buffer; citations: WorkspaceCitation[] }> {
  const { template, outline, sources, theme, language } = deck
  const { citations, cite } = numberedSources()
  // Loading it takes a third of a second, and most starts need no slides.
  const { default: Presentation } = await import('pptxgenjs')
  const file = new Presentation()
  file.layout = 'LAYOUT_WIDE'
  file.title = deck.title
  file.theme = { headFontFace: 'Segoe UI', bodyFontFace: 'Segoe UI' }
  const text = isDark(theme.paper) ? 'f4f4f4' : '26282c'

  const newSlide = () => {
    const slide = file.addSlide()
    slide.background = { color: theme.paper }
    return slide
  }
  const fill = { fill: { color: theme.ink } }

  function cover(): void {
    const slide = newSlide()
    const x = theme.look === 'band' ? BAND + 0.7 : MARGIN
    const w = WIDTH - x - MARGIN
    if (theme.look === 'band') slide.addShape('rect', { x: 0, y: 0, w: BAND, h: HEIGHT, ...fill })
    if (theme.look === 'bars')
      for (const [index, h] of [0.5, 0.9, 0.7, 1.2].entries())
        slide.addShape('rect', { x: x + index * 0.75, y: HEIGHT - MARGIN - h, w: 0.5, h, ...fill })
    slide.addText(deck.title, {
      x,
      y: 2,
      w,
      h: 1.7,
      fontSize: 40,
      bold: true,
      color: theme.ink,
      valign: 'bottom',
      margin: 0,
    })
    slide.addText(deck.subtitle, {
      x,
      y: 3.9,
      w,
      h: 0.8,
      fontSize: 20,
      color: text,
      valign: 'top',
      margin: 0,
    })
  }

  function page(title: string): PptxGenJS.Slide {
    const slide = newSlide()
    if (theme.look === 'band') slide.addShape('rect', { x: 0, y: 0, w: 0.3, h: HEIGHT, ...fill })
    slide.addText(title, {
      x: MARGIN,
      y: 0.6,
      w: INNER,
      h: 0.9,
      fontSize: 30,
      bold: true,
      color: theme.ink,
      margin: 0,
    })
    slide.slideNumber = {
      x: WIDTH - MARGIN - 0.5,
      y: HEIGHT - 0.6,
      w: 0.5,
      fontSize: 12,
      color: text,
      align: 'right',
    }
    return slide
  }

  function list(slide: PptxGenJS.Slide, lines: string[]): void {
    const length = lines.join('').length * (language === 'zh' ? 2 : 1)
    const fontSize = length > 520 ? 18 : length > 340 ? 20 : 24
    slide.addText(
      lines.map(line => ({ text: plain(line), options: { bullet: { indent: 18 }, breakLine: true } })),
      {
        x: MARGIN,
        y: 1.8,
        w: INNER,
        h: 4.8,
        fontSize,
        color: text,
        valign: 'top',
        paraSpaceAfter: 12,
        margin: 0,
      },
    )
  }

  /** Each number large, above what it counts. */
  function numbers(slide: PptxGenJS.Slide, points: Point[]): void {
    const w = INNER / Math.max(points.length, 3)
    for (const [index, point] of points.entries()) {
      const [what = '', now = '', goal = ''] = point.text.split(/[;；] ?/)
      const place = { x: MARGIN + index * w, w: w - 0.3, margin: 0 }
      slide.addText(now, { ...place, y: 2.1, h: 1.3, fontSize: 60, bold: true, color: theme.ink })
      slide.addText(`${what}\n${inEither(language, 'Goal: ', '目标：')}${goal}`, {
        ...place,
        y: 3.5,
        h: 1.6,
        fontSize: 18,
        color: text,
        valign: 'top',
      })
    }
  }

  for (const item of outline.filter(({ enabled }) => enabled)) {
    const section = sectionOf(template, item)
    if (section?.holds === 'cover') {
      cover()
      continue
    }
    const slide = page(item.title.replace(/^\d+ /, ''))
    if (section?.holds === 'sources') {
      list(
        slide,
        citations
          .map(({ meetingTitle, fileName, time }) =>
            [meetingTitle ?? fileName, time].filter(Boolean).join(', '),
          )
          .slice(0, 12),
      )
      continue
    }
    const points = section ? pointsFor(section, sources).slice(0, MOST_POINTS) : []
    if (
      points.length > 0 &&
      points.every(({ kind, text: words }) => kind === 'figure' && /[;；]/.test(words))
    )
      numbers(slide, points)
    else if (points.length > 0)
      list(
        slide,
        points.map(point => sentence(point, language)),
      )
    else
      list(
        slide,
        sources.points.length > 0 ? [inEither(language, 'Nothing new', '暂无')] : hintsOf(section, language),
      )
    const quotes = points.map(point => {
      const { meetingTitle, fileName, speaker, time, text: words } = point.source
      return `${cite(point)} ${[meetingTitle ?? fileName, speaker, time].filter(Boolean).join(', ')}: “${words}”`
    })
    if (quotes.length > 0) slide.addNotes(quotes.join('\n'))
  }
  return { bytes: (await file.write({ outputType: 'nodebuffer' })) as Buffer, citations }
}

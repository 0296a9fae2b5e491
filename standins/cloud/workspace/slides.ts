import type PptxGenJS from 'pptxgenjs'
import type { LanguageCode } from '#contract/app-settings'
import type { OutlineItem, WorkspaceCitation } from '#contract/meeting-workspace'
import { textsIn } from '../languages/texts'
import { partsOf, sentence } from '../meetings-points'
import { numberedSources } from './answers'
import { pointsFor } from './report'
import { originOf, quote, type Point, type Sources } from './sources'
import { hintsOf, sectionOf, type Template } from './templates'
import type { Theme } from './themes'

// Inches, on a slide of 13.33 × 7.5.
const [WIDTH, HEIGHT, MARGIN] = [13.33, 7.5, 0.9]
const INNER = WIDTH - 2 * MARGIN
const BAND = 4.3
const LIST = { y: 2, h: 4.6 }
const GAP = 0.6

/** Points of more meetings and files than this come in one list, not in columns. */
const MOST_COLUMNS = 3

const MOST_POINTS = 6

/** The first points of each meeting and file: so few that the slide can be read from the last row. */
function fewOfEach(points: Point[]): Point[] {
  const names = [...new Set(points.map(({ about }) => about))]
  const most = Math.max(1, Math.floor(MOST_POINTS / names.length))
  return names.flatMap(name => points.filter(({ about }) => about === name).slice(0, most))
}

const isDark = (color: string) =>
  [0, 2, 4].reduce((sum, at) => sum + Number.parseInt(color.slice(at, at + 2), 16), 0) < 3 * 128

const plain = (markdown: string) => markdown.replaceAll('**', '')

interface Deck {
  title: string
  subtitle: string
  template: Template
  outline: OutlineItem[]
  sources: Sources
  theme: Theme
  language: LanguageCode
}

/** A PowerPoint file: one slide for each section of the outline, with the quoted words in the speaker's notes. */
export async function makeSlides(deck: Deck): Promise<{ bytes: Buffer; citations: WorkspaceCitation[] }> {
  const { template, outline, sources, theme, language } = deck
  const { citations, cite } = numberedSources()
  const texts = textsIn(language).assistant
  // Loading this package takes a third of a second, and most starts need no slides.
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
      y: 0.5,
      w: INNER,
      h: 0.8,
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

  /** The largest font size, in points, at which the lines fit. */
  function sizeFor(lines: string[], width: number): number {
    const fits = (size: number) => {
      const signWidth = (size / 72) * (language === 'zh' || language === 'ja' ? 1 : 0.52)
      const rows = lines.map(line => Math.ceil((line.length * signWidth) / (width - 0.3)))
      return rows.reduce((sum, count) => sum + (count * size * 1.2 + 12) / 72, 0) <= LIST.h
    }
    return [24, 22, 20, 18, 16].find(fits) ?? 14
  }

  function list(slide: PptxGenJS.Slide, lines: string[], { x = MARGIN, w = INNER, fontSize = 0 } = {}): void {
    slide.addText(
      lines.map(line => ({ text: plain(line), options: { bullet: { indent: 18 }, breakLine: true } })),
      {
        ...LIST,
        x,
        w,
        fontSize: fontSize || sizeFor(lines, w),
        color: text,
        valign: 'top',
        paraSpaceAfter: 12,
        margin: 0,
      },
    )
  }

  /** Each meeting or file in a column of its own. */
  function columns(slide: PptxGenJS.Slide, points: Point[]): void {
    const names = [...new Set(points.map(({ about }) => about))]
    const linesOf = (name: string) =>
      points.filter(({ about }) => about === name).map(point => sentence(point, language))
    if (names.length === 1 || names.length > MOST_COLUMNS) return list(slide, names.flatMap(linesOf))
    const w = (INNER - GAP * (names.length - 1)) / names.length
    const fontSize = Math.min(...names.map(name => sizeFor(linesOf(name), w)))
    for (const [index, name] of names.entries()) {
      const x = MARGIN + index * (w + GAP)
      slide.addText(name, { x, y: 1.45, w, h: 0.4, fontSize: 18, bold: true, color: theme.ink, margin: 0 })
      list(slide, linesOf(name), { x, w, fontSize })
    }
  }

  /** Each number large, above what it counts. */
  function numbers(slide: PptxGenJS.Slide, points: Point[]): void {
    const width = INNER / Math.max(points.length, 3)
    const w = width - 0.3
    const all = points.map(point => partsOf(point.text))
    const longest = Math.max(...all.map(([, now = '']) => now.length))
    const fontSize = Math.min(60, Math.floor((w * 72) / (longest * 0.65)))
    for (const [index, [what = '', now = '', goal = '']] of all.entries()) {
      const place = { x: MARGIN + index * width, w, margin: 0 }
      slide.addText(now, { ...place, y: 2, h: 1.3, fontSize, bold: true, color: theme.ink, valign: 'bottom' })
      slide.addText(`${what}\n${texts.goal(goal)}`, {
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
    if (section === 'cover') {
      cover()
      continue
    }
    const slide = page(item.title.replace(/^\d+ /, ''))
    if (section === 'sources') {
      const timesIn = (name: string) =>
        citations.filter(citation => originOf(citation) === name).map(({ time }) => time)
      const names = [...new Set(citations.map(originOf))]
      list(
        slide,
        names.map(name => [name, ...timesIn(name)].filter(Boolean).join(', ')),
      )
      continue
    }
    const points = fewOfEach(pointsFor(section, sources))
    if (
      points.length > 0 &&
      points.every(({ kind, text: words }) => kind === 'figure' && /[;；]/.test(words))
    )
      numbers(slide, points)
    else if (points.length > 0) columns(slide, points)
    else list(slide, sources.points.length > 0 ? [texts.nothingNew] : hintsOf(template, item, language))
    const quotes = points.map(
      point => `${cite(point)} ${originOf(point.source)} ${quote(point.source, language)}`,
    )
    if (quotes.length > 0) slide.addNotes(quotes.join('\n'))
  }
  return { bytes: (await file.write({ outputType: 'nodebuffer' })) as Buffer, citations }
}

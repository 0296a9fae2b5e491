import { spawnSync } from 'node:child_process'
import { existsSync } from 'node:fs'
import PdfDocument from 'pdfkit'
import { Refusal } from '../capability'
import { blocksOf, type Block } from './blocks'

const CHINESE = 'Chinese'
/** A font's file, and the face to take from it. */
type Font = [file: string, face?: string]

const CHINESE_FONTS: Font[] = [
  ['/System/Library/Fonts/STHeiti Light.ttc', 'STHeitiSC-Light'],
  ['C:\\Windows\\Fonts\\msyh.ttc', 'MicrosoftYaHei'],
]

function findChineseFont(): Font | undefined {
  const known = CHINESE_FONTS.find(([file]) => existsSync(file))
  if (known) return known
  // On Linux fonts lie in many places, which `fc-list` knows.
  const format = '--format=%{file}\t%{postscriptname}\n'
  const [line = ''] = (spawnSync('fc-list', [format, ':lang=zh']).stdout ?? '').toString().split('\n')
  const [file = '', face = ''] = line.split('\t')
  return file ? [file, file.endsWith('.ttc') ? face : undefined] : undefined
}

/** Fonts for a document's text, plain and bold, and the letters that they have. */
interface TextFonts {
  plain: string
  bold: string
  letters: string
}

/** The fonts that every PDF reader brings along. */
const WESTERN: TextFonts = {
  plain: 'Helvetica',
  bold: 'Helvetica-Bold',
  letters: String.raw` -~\u00a0-ÿ€‚ƒ„…†‡ˆ‰Š‹ŒŽ‘’“”•–—˜™š›œžŸ`,
}

const CYRILLIC_FONTS = [
  ['/System/Library/Fonts/Supplemental/Arial.ttf', '/System/Library/Fonts/Supplemental/Arial Bold.ttf'],
  ['C:\\Windows\\Fonts\\arial.ttf', 'C:\\Windows\\Fonts\\arialbd.ttf'],
]

/** Fonts that have Cyrillic letters beside the Western ones; without any on this machine, only the Western ones. */
function findCyrillicFonts(): TextFonts {
  const match = (pattern: string) =>
    (spawnSync('fc-match', ['--format=%{file}', pattern]).stdout ?? '').toString()
  const known = CYRILLIC_FONTS.find(([file = '']) => existsSync(file))
  // A Chinese desktop would name its own font for any language, but not for letters that this font lacks.
  const cyrillic = 'sans:lang=ru:charset=400-45f'
  const [plain = '', bold = ''] = known ?? [match(cyrillic), match(`${cyrillic}:bold`)]
  // A collection of fonts (.ttc) can't be opened by its file alone.
  const areSingle = [plain, bold].every(file => /\.[ot]tf$/i.test(file))
  return areSingle ? { plain, bold, letters: `${WESTERN.letters}\u0400-\u04ff` } : WESTERN
}

/** Whether this machine can write a document in Russian. */
export const hasCyrillicFonts = (): boolean => findCyrillicFonts() !== WESTERN

const SIZES = { title: 22, heading: [15, 12.5], text: 10.5, note: 9 }
const GREY = '#c8d0d4'
const MARGIN = 64
const ITEM_INDENT = 14
const BULLET_WIDTH = 9
/** Two lines of text in a table, or a heading and the line below it. */
const ROW_HEIGHT = 40

const EXPORT_FAILED = 6010
/** The share of unreadable letters up to which a document is still of use. */
const MAX_UNREADABLE = 0.1

function refuseUnreadable(text: string, foreign: RegExp): void {
  const letters = text.replaceAll(/\s/g, '')
  if ((letters.match(foreign) ?? []).length > letters.length * MAX_UNREADABLE)
    throw new Refusal(EXPORT_FAILED, 'This computer has no font with the letters of this PDF. Word works.')
}

/**
 * A PDF file with the Markdown below its title. A letter that no font of this machine knows becomes "?"; a document
 * with many of them is refused.
 */
export async function makePdfFile(title: string, markdown: string): Promise<Buffer> {
  const pdf = new PdfDocument({ size: 'A4', margin: MARGIN, info: { Title: title, Author: 'Kelvane' } })
  const chunks: Buffer[] = []
  pdf.on('data', (chunk: Buffer) => chunks.push(chunk))
  const ended = new Promise(resolve => pdf.once('end', resolve))
  const { letters, ...fonts } = /\p{Script=Cyrillic}/u.test(title + markdown) ? findCyrillicFonts() : WESTERN
  const foreign = new RegExp(`[^${letters}]`, 'gu')
  const oneFont = new RegExp(`[${letters}]+|[^${letters}]+`, 'g')
  const chineseFont = findChineseFont()
  if (chineseFont) pdf.registerFont(CHINESE, ...chineseFont)
  else refuseUnreadable(title + markdown, foreign)

  /** Pieces of one font each. The Chinese font has no bold letters, and half a date in bold would look like a fault. */
  const pieces = (text: string, bold: boolean) =>
    text.split('**').flatMap((part, index) => {
      const isBold = bold !== (index % 2 === 1) && part.search(foreign) < 0
      const own = isBold ? fonts.bold : fonts.plain
      const known = chineseFont ? part : part.replaceAll(foreign, '?')
      return (known.match(oneFont) ?? []).map(piece => ({
        piece,
        font: piece.search(foreign) === 0 ? CHINESE : own,
      }))
    })

  interface Place {
    x?: number
    y?: number
    width?: number
  }
  const write = (
    text: string,
    size: number,
    bold = false,
    { x = pdf.x, y = pdf.y, ...place }: Place = {},
  ) => {
    const line = pieces(text, bold)
    // One baseline for all: each font has its letters at another height below the line's top.
    const layout = { ...place, paragraphGap: 5, lineGap: 2, baseline: -0.8 * size }
    pdf.fontSize(size)
    line.forEach(({ piece, font }, index) => {
      const options = { ...layout, continued: index < line.length - 1 }
      if (index === 0) pdf.font(font).text(piece, x, y, options)
      else pdf.font(font).text(piece, options)
    })
  }

  const keepTogether = () => {
    if (pdf.y > pdf.page.height - MARGIN - ROW_HEIGHT) pdf.addPage()
  }

  const draw = (block: Block) => {
    if (block.kind === 'table') return drawTable(block.rows)
    const { kind, depth, text } = block
    if (kind === 'text' || kind === 'note') return write(text, SIZES[kind])
    if (kind === 'item') return drawItem(depth, text)
    pdf.moveDown(0.7)
    keepTogether()
    write(text, SIZES.heading[depth - 1] ?? SIZES.text, true)
  }

  const drawItem = (depth: number, text: string) => {
    keepTogether()
    const [x, y] = [MARGIN + depth * ITEM_INDENT, pdf.y]
    write('•', SIZES.text, false, { x, y })
    write(text, SIZES.text, false, { x: x + BULLET_WIDTH, y })
    pdf.x = MARGIN
  }

  const drawTable = (rows: string[][]) => {
    const width = (pdf.page.width - 2 * MARGIN) / (rows[0]?.length ?? 1)
    for (const [index, cells] of rows.entries()) {
      keepTogether()
      const y = pdf.y + 5
      const ends = cells.map((text, column) => {
        write(text || ' ', SIZES.text, index === 0, { x: MARGIN + column * width, y, width: width - 12 })
        return pdf.y
      })
      pdf.y = Math.max(...ends)
      pdf
        .moveTo(MARGIN, pdf.y)
        .lineTo(pdf.page.width - MARGIN, pdf.y)
        .lineWidth(0.5)
        .stroke(GREY)
    }
    pdf.x = MARGIN
    pdf.moveDown(0.7)
  }

  write(title, SIZES.title, true)
  blocksOf(markdown).forEach(draw)
  pdf.end()
  await ended
  return Buffer.concat(chunks)
}

/*
 * Turns a title and Markdown into a Word file. `blocksOf` cuts the Markdown into blocks, `draw`
 * makes a paragraph or a table of each in the same order, and `runs` splits their texts at "**",
 * so that the pieces at odd places come out bold. Headings and notes get their looks from
 * `STYLES`.
 */
import {
  AlignmentType,
  BorderStyle,
  Document,
  Footer,
  HeadingLevel,
  LineRuleType,
  Packer,
  PageNumber,
  Paragraph,
  Table,
  TableCell,
  TableRow,
  TextRun,
  WidthType,
} from 'docx'
import { blocksOf, type Block } from './blocks'

const AUTHOR = 'Kelvane'

/** Splits "**bold** and plain". Plain text is as bold as its paragraph's style. */
const runs = (markdown: string, bold = false): TextRun[] =>
  markdown
    .split('**')
    .map((text, index) => new TextRun({ text, ...((bold || index % 2 === 1) && { bold: true }) }))

/**
 * Border sizes count eighths of a point: 4 is half a point.
 */
const LINE = { style: BorderStyle.SINGLE, size: 4, color: 'c8d0d4' }
const NO_LINE = { style: BorderStyle.NONE }

function draw(block: Block): Paragraph | Table {
  switch (block.kind) {
    case 'heading': {
      // `STYLES` shapes two ranks, so "###" with its depth of 3 looks like "##".
      const heading = block.depth === 1 ? HeadingLevel.HEADING_1 : HeadingLevel.HEADING_2
      return new Paragraph({ heading, keepNext: true, children: runs(block.text) })
    }
    case 'item':
      // Word counts its nine levels from 0. Two spaces before the dash give depth (3 + 1) / 2 = 2,
      // so level 1; depths beyond 9 stay at level 8.
      return new Paragraph({ bullet: { level: Math.min(block.depth, 9) - 1 }, children: runs(block.text) })
    case 'text':
      return new Paragraph({ spacing: { before: 120, after: 120 }, children: runs(block.text) })
    case 'note':
      return new Paragraph({ style: NOTE, children: runs(block.text) })
    case 'table':
      return table(block.rows)
  }
}

/**
 * The first row is bold and comes again on each page that the table reaches. `cantSplit` moves a
 * row to the next page rather than cutting it.
 */
const table = (rows: string[][]) =>
  new Table({
    width: { size: 100, type: WidthType.PERCENTAGE },
    borders: {
      top: NO_LINE,
      left: NO_LINE,
      right: NO_LINE,
      bottom: LINE,
      insideHorizontal: LINE,
      insideVertical: NO_LINE,
    },
    columnWidths: [5200, 2000, 2000],
    margins: { top: 60, bottom: 60, right: 120 },
    rows: rows.map(
      (cells, index) =>
        new TableRow({
          tableHeader: index === 0,
          cantSplit: true,
          children: cells.map(
            cell => new TableCell({ children: [new Paragraph({ children: runs(cell, index === 0) })] }),
          ),
        }),
    ),
  })

const NOTE = 'note'
/**
 * Font sizes count half points and distances twentieths: 22 is 11 points, 120 is 6. A `line` of
 * 276 is 276 / 240 = 1.15 lines.
 */
const STYLES = {
  paragraphStyles: [
    {
      id: NOTE,
      name: 'Note',
      basedOn: 'Normal',
      run: { size: 18, color: '5f6b73' },
      paragraph: { spacing: { after: 60 } },
    },
  ],
  default: {
    document: {
      run: { font: 'Calibri', size: 22 },
      paragraph: { spacing: { line: 276, lineRule: LineRuleType.AUTO } },
    },
    title: { run: { size: 44, bold: true }, paragraph: { spacing: { after: 120 } } },
    heading1: {
      run: { size: 30, bold: true, color: '1d5a6b' },
      paragraph: { spacing: { before: 360, after: 120 } },
    },
    heading2: {
      run: { size: 25, bold: true, color: '1d5a6b' },
      paragraph: { spacing: { before: 280, after: 80 } },
    },
  },
}

const pageNumber = () =>
  new Paragraph({
    style: NOTE,
    alignment: AlignmentType.RIGHT,
    children: [new TextRun({ children: [PageNumber.CURRENT] })],
  })

/** A Word file with the Markdown below its title. */
export function makeWordFile(title: string, markdown: string): Promise<Buffer> {
  // This function isn't async, so an error in drawing a block is thrown at once and not through
  // the promise.
  const children = [
    new Paragraph({ heading: HeadingLevel.TITLE, children: runs(title) }),
    ...blocksOf(markdown).map(draw),
  ]
  const about = { title, creator: AUTHOR, lastModifiedBy: AUTHOR }
  const footers = { default: new Footer({ children: [pageNumber()] }) }
  return Packer.toBuffer(new Document({ ...about, styles: STYLES, sections: [{ children, footers }] }))
}

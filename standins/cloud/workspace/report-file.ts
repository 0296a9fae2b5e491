import {
  BorderStyle,
  LineRuleType,
  Document,
  HeadingLevel,
  Packer,
  Paragraph,
  Table,
  TableCell,
  TableRow,
  TextRun,
  WidthType,
} from 'docx'
import type { WorkspaceCitation } from '#contract/meeting-workspace'
import { inEither, type Language } from './languages'

/** "**bold** and plain" */
const runs = (markdown: string, bold = false): TextRun[] =>
  markdown.split('**').map((text, index) => new TextRun({ text, bold: bold || index % 2 === 1 }))

const paragraph = (markdown: string): Paragraph => {
  if (markdown.startsWith('## '))
    return new Paragraph({ heading: HeadingLevel.HEADING_1, children: runs(markdown.slice(3)) })
  return markdown.startsWith('- ')
    ? new Paragraph({ bullet: { level: 0 }, children: runs(markdown.slice(2)) })
    : new Paragraph({ spacing: { before: 120, after: 120 }, children: runs(markdown) })
}

function table(lines: string[]): Table {
  const rows = lines.map(line => line.slice(1, -1).split('|'))
  return new Table({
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
    rows: rows
      .filter((_, index) => index !== 1) // the line below the head
      .map(
        (cells, index) =>
          new TableRow({
            children: cells.map(
              cell =>
                new TableCell({ children: [new Paragraph({ children: runs(cell.trim(), index === 0) })] }),
            ),
          }),
      ),
  })
}

const STYLES = {
  default: {
    document: {
      run: { font: 'Calibri', size: 22 },
      paragraph: { spacing: { line: 276, lineRule: LineRuleType.AUTO } },
    },
    title: { run: { size: 44, bold: true }, paragraph: { spacing: { after: 240 } } },
    heading1: {
      run: { size: 30, bold: true, color: '1d5a6b' },
      paragraph: { spacing: { before: 360, after: 120 } },
    },
  },
}

const LINE = { style: BorderStyle.SINGLE, size: 4, color: 'c8d0d4' }
const NO_LINE = { style: BorderStyle.NONE }

/** A report as a Word file: its Markdown below the title, and its sources at the end. */
export function makeReportFile(
  title: string,
  markdown: string,
  citations: WorkspaceCitation[],
  language: Language,
): Promise<Buffer> {
  const blocks = markdown.split('\n\n').flatMap((block): (Paragraph | Table)[] => {
    const lines = block.split('\n')
    return block.startsWith('|') ? [table(lines)] : lines.map(paragraph)
  })
  const sources = citations.map(({ index, meetingTitle, fileName, speaker, time, page, text }) =>
    paragraph(
      `[${index}] ${[meetingTitle ?? fileName, speaker, time ?? page].filter(Boolean).join(', ')}: “${text}”`,
    ),
  )
  const children = [
    new Paragraph({ heading: HeadingLevel.TITLE, children: runs(title) }),
    ...blocks,
    ...(sources.length > 0 ? [paragraph(`## ${inEither(language, 'Sources', '来源')}`), ...sources] : []),
  ]
  return Packer.toBuffer(new Document({ title, styles: STYLES, sections: [{ children }] }))
}

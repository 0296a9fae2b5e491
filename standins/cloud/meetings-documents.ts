import { Document, HeadingLevel, Packer, Paragraph, TextRun } from 'docx'
import { existsSync } from 'node:fs'
import PdfDocument from 'pdfkit'
import { MEETING_SERVICE, Refusal, type Call, type Capability } from './capability'
import { meetingOf, type Meeting } from './meetings'
import type { MindMapNode } from './meetings-texts'

/** One paragraph of an exported document. */
interface Block {
  kind: 'title' | 'heading' | 'text' | 'item'
  /** How deep an item stands in its list. */
  depth: number
  text: string
}

/** The Markdown that summaries use: headings, lists, tables and paragraphs. */
function summaryBlocks(markdown: string): Block[] {
  return markdown.split('\n').flatMap((line): Block[] => {
    const plain = line
      .replaceAll('**', '')
      .replaceAll(/\[(.+?)\]\((.+?)\)/g, '$1 ($2)')
      .trim()
    if (!plain || /^[|\s:-]+$/.test(plain)) return []
    if (plain.startsWith('#')) return [{ kind: 'heading', depth: 0, text: plain.replace(/^#+ */, '') }]
    if (plain.startsWith('- ')) return [{ kind: 'item', depth: 0, text: plain.slice(2) }]
    if (plain.startsWith('|'))
      return [
        {
          kind: 'text',
          depth: 0,
          text: plain
            .slice(1, -1)
            .split('|')
            .map(cell => cell.trim())
            .join(' · '),
        },
      ]
    return [{ kind: 'text', depth: 0, text: plain }]
  })
}

/** The middle of the map as a heading, its branches as a list. */
const mindMapBlocks = ({ Title, Topic }: MindMapNode, depth = -1): Block[] => [
  depth < 0 ? { kind: 'heading', depth: 0, text: Title } : { kind: 'item', depth, text: Title },
  ...Topic.flatMap(child => mindMapBlocks(child, depth + 1)),
]

/** The summary that was made last, and its mind map. */
function documentOf(meeting: Meeting): Block[] {
  const intel = [...meeting.intel.values()].findLast(
    ({ summary, mindMap }) => summary.content || mindMap.content,
  )
  if (!intel) throw new Refusal(6002, 'Meeting summary not found')
  const { summary, mindMap } = intel
  return [
    { kind: 'title', depth: 0, text: meeting.name },
    { kind: 'text', depth: 0, text: meeting.createdAt },
    ...summaryBlocks(summary.content),
    ...(mindMap.content ? mindMapBlocks(JSON.parse(mindMap.content) as MindMapNode) : []),
  ]
}

const HEADINGS = { title: HeadingLevel.TITLE, heading: HeadingLevel.HEADING_1 }

function asWord(blocks: Block[]): Promise<Buffer> {
  const children = blocks.map(({ kind, depth, text }) =>
    kind === 'item'
      ? new Paragraph({ children: [new TextRun(text)], bullet: { level: Math.min(depth, 8) } })
      : new Paragraph({ children: [new TextRun(text)], ...(kind !== 'text' && { heading: HEADINGS[kind] }) }),
  )
  return Packer.toBuffer(new Document({ sections: [{ children }] }))
}

/** Files of the system with Chinese signs, and the face to take from each. */
const CHINESE_FONTS: [file: string, face: string][] = [
  ['/usr/share/fonts/opentype/noto/NotoSansCJK-Regular.ttc', 'NotoSansCJKsc-Regular'],
  ['/usr/share/fonts/google-noto-cjk/NotoSansCJK-Regular.ttc', 'NotoSansCJKsc-Regular'],
  ['/System/Library/Fonts/STHeiti Light.ttc', 'STHeitiSC-Light'],
  ['C:\\Windows\\Fonts\\msyh.ttc', 'MicrosoftYaHei'],
]

const SIZES = { title: 20, heading: 14, text: 11, item: 11 }

/** The fonts that every PDF reader has know Western European letters only. */
const needsFont = (text: string) => /[^ -\u00ff\u2010-\u2026]/.test(text)

async function asPdf(blocks: Block[]): Promise<Buffer> {
  const pdf = new PdfDocument({ size: 'A4', margin: 64, info: { Title: blocks[0]?.text ?? '' } })
  const chunks: Buffer[] = []
  pdf.on('data', (chunk: Buffer) => chunks.push(chunk))
  const ended = new Promise(resolve => pdf.once('end', resolve))
  const chineseFont = CHINESE_FONTS.find(([file]) => existsSync(file))
  for (const { kind, depth, text } of blocks) {
    if (!needsFont(text)) pdf.font(kind === 'text' || kind === 'item' ? 'Helvetica' : 'Helvetica-Bold')
    else if (chineseFont) pdf.font(...chineseFont)
    else throw new Refusal(1002, 'This machine has no font for the text')
    pdf.fontSize(SIZES[kind])
    if (kind === 'heading') pdf.moveDown(0.6)
    pdf.text(kind === 'item' ? `- ${text}` : text, { indent: depth * 16, paragraphGap: 4 })
  }
  pdf.end()
  await ended
  return Buffer.concat(chunks)
}

const FORMATS = {
  docx: { make: asWord, type: 'application/vnd.openxmlformats-officedocument.wordprocessingml.document' },
  pdf: { make: asPdf, type: 'application/pdf' },
}

export const meetingDocuments: Capability = {
  content: {
    async [`GET ${MEETING_SERVICE}/meeting-summary/:id/download`](call: Call, response) {
      const format = FORMATS[call.query.get('format') === 'pdf' ? 'pdf' : 'docx']
      const bytes = await format.make(documentOf(meetingOf(call)))
      response.writeHead(200, { 'Content-Type': format.type, 'Content-Length': bytes.length }).end(bytes)
    },
  },
}

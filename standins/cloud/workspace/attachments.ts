/*
 * Takes files uploaded to a conversation and cuts their text into passages that can be quoted. The
 * reader for the file's ending turns the content into lines of plain text, and `passagesOf` cuts
 * these up, whatever the format. The passages stay in the conversation's attachments, while the
 * caller gets only the file's description.
 */
import { randomUUID } from 'node:crypto'
import { extname } from 'node:path'
import { strFromU8, unzipSync } from 'fflate'
import type { UploadedFile } from '#contract/meeting-workspace'
import { Refusal, type Capability } from '../capability'
import { readPdf } from '../documents/read-pdf'
import { conversationOf } from './conversations'

/** A piece of a file that can be quoted. */
export interface Passage {
  text: string
  page?: number
  /** The heading above it, or the sheet it stands in. */
  section?: string
}

export interface Attachment extends UploadedFile {
  passages: Passage[]
}

const MOST_BYTES = 20 * 1024 * 1024

/** The lines of a text as passages, each with the heading above it. Long paragraphs are split into sentences. */
function passagesOf(text: string, place: Passage | object = {}): Passage[] {
  // Outlives the single line: a heading applies to the lines below it until the next heading.
  let section: string | undefined
  return text.split('\n').flatMap(line => {
    const heading = /^#+ +(.+)/.exec(line)
    if (heading) section = heading[1]
    const plain = line
      .replace(/^[\s>*#|-]+(\[.\] )?|\|$/g, '')
      .replaceAll(/\*\*|`/g, '')
      .replaceAll(/\s+/g, ' ')
      .trim()
    // A heading only labels other passages. Lines without two letters in a row, such as "12, 40",
    // are dropped.
    if (heading || !/\p{L}{2}/u.test(plain)) return []
    // `place` is spread last, so a sheet's name wins over a heading found in the text.
    return sentences(plain).map(sentence => ({ text: sentence, ...(section && { section }), ...place }))
  })
}

const LONG = 240

/**
 * Up to 240 characters stay whole. Longer text is cut after a sentence mark that whitespace or a
 * letter follows, so "3.5" isn't split; a stretch without such a mark is cut after 240 characters.
 */
const sentences = (text: string): string[] =>
  text.length <= LONG ? [text] : (text.match(/.{1,240}?([.!?。！？](?=\s|\p{L})|$)|.{240}/gu) ?? [text])

const MARKS: Record<string, string> = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'", nbsp: ' ' }

/**
 * Tags must go before the entities are decoded: otherwise "&lt;b&gt;" would turn into a tag and
 * vanish. Unknown entities stay as they are.
 */
const withoutTags = (xml: string): string =>
  xml.replaceAll(/<[^>]*>/g, '').replaceAll(/&(\w+);/g, (whole, name: string) => MARKS[name] ?? whole)

/** All elements with this tag, the tag included. */
const elements = (xml: string, tag: string): string[] =>
  [...xml.matchAll(new RegExp(`<${tag}[ >].*?</${tag}>`, 'gs'))].map(([element]) => element)

/** Word, PowerPoint and Excel files are folders of XML. */
const unpack = (bytes: Uint8Array): Map<string, string> =>
  new Map(
    Object.entries(unzipSync(bytes, { filter: ({ name }) => name.endsWith('.xml') }))
      .map(([name, content]): [string, string] => [name, strFromU8(content)])
      .sort(([a], [b]) => a.localeCompare(b, 'en', { numeric: true })),
  )

/**
 * Keeps the numeric order of `unpack`, slide2 before slide10, since callers derive page and sheet
 * numbers from the position.
 */
const partsOf = (bytes: Uint8Array, folder: string) =>
  [...unpack(bytes)].filter(([name]) => name.startsWith(folder)).map(([, xml]) => xml)

const readers: Record<string, (bytes: Uint8Array) => Passage[] | Promise<Passage[]>> = {
  '.pdf': async bytes =>
    (await readPdf(bytes)).flatMap((page, index) => passagesOf(page, { page: index + 1 })),
  '.docx'(bytes) {
    const lines = elements(unpack(bytes).get('word/document.xml') ?? '', 'w:p').map(paragraph => {
      // Word marks headings by paragraph style; the "# " lets `passagesOf` recognise them.
      const heading = /<w:pStyle w:val="(Heading|Title)/.test(paragraph)
      return (heading ? '# ' : '') + withoutTags(paragraph)
    })
    return passagesOf(lines.join('\n'))
  },
  '.pptx': bytes =>
    partsOf(bytes, 'ppt/slides/slide').flatMap((slide, index) =>
      passagesOf(elements(slide, 'a:p').map(withoutTags).join('\n'), { page: index + 1 }),
    ),
  '.xlsx'(bytes) {
    const texts = elements(unpack(bytes).get('xl/sharedStrings.xml') ?? '', 'si').map(withoutTags)
    const cell = (xml: string) => {
      const value = withoutTags(xml)
      // A cell of type "s" holds an index into the shared strings: 3 stands for `texts[3]`. Other
      // cells hold their value themselves.
      return xml.includes(' t="s"') ? (texts[Number(value)] ?? '') : value
    }
    return partsOf(bytes, 'xl/worksheets/sheet').flatMap((sheet, index) =>
      passagesOf(
        elements(sheet, 'row')
          .map(row => elements(row, 'c').map(cell).join(', '))
          .join('\n'),
        { section: `Sheet ${index + 1}` },
      ),
    )
  },
  '.html': bytes => passagesOf(withoutTags(strFromU8(bytes).replaceAll(/<(style|script).*?<\/\1>/gs, ''))),
  '.xml': bytes => passagesOf(withoutTags(strFromU8(bytes))),
  '.txt': bytes => passagesOf(strFromU8(bytes)),
}

/** The file's passages; none when the content doesn't fit the file's ending. */
async function read(fileName: string, bytes: Uint8Array): Promise<Passage[]> {
  // An ending without a reader of its own is read as plain text.
  const reader = readers[extname(fileName).toLowerCase()] ?? readers['.txt']
  try {
    return (await reader?.(bytes)) ?? []
  } catch {
    // A file that can't be read is still accepted, with no passages and `textCharacters` 0.
    return []
  }
}

export const workspaceFiles: Capability = {
  meetingService: {
    async 'POST meeting-workspace/conversations/:id/files'(call): Promise<UploadedFile> {
      // Comes first, so that an unknown conversation is refused before the body is read.
      const { attachments } = conversationOf(call)
      const form = await new Response(call.body, {
        headers: { 'content-type': call.headers['content-type'] ?? '' },
      })
        .formData()
        .catch(() => undefined)
      // A body that can't be parsed as a form leaves `form` undefined and gets the same refusal as
      // a form without a file.
      const file = form?.get('file')
      if (!(file instanceof File)) throw new Refusal(1001, 'The form has no file')
      if (file.size > MOST_BYTES) throw new Refusal(1001, 'The file is larger than 20 MiB')
      const passages = await read(file.name, new Uint8Array(await file.arrayBuffer()))
      const known: UploadedFile = {
        uploadId: randomUUID(),
        fileName: file.name,
        contentType: file.type,
        sizeBytes: file.size,
        textCharacters: passages.reduce((sum, { text }) => sum + text.length, 0),
      }
      attachments.set(known.uploadId, { ...known, passages })
      return known
    },
    'DELETE meeting-workspace/conversations/:id/files/:uploadId'(call) {
      // `delete` returns false for an unknown id, so deleting the same file twice is refused the
      // second time.
      if (!conversationOf(call).attachments.delete(call.path.uploadId ?? ''))
        throw new Refusal(1001, 'No such file')
      return null
    },
  },
}

#!/usr/bin/env node
import { readFileSync } from 'node:fs'
import { inflateRawSync } from 'node:zlib'

const NAMED = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'" }

const [path] = process.argv.slice(2)
if (!path) {
  console.error('Usage: node read.mjs <file.docx>')
  process.exit(1)
}
try {
  console.log(toMarkdown(readEntry(readFileSync(path), 'word/document.xml')))
} catch (error) {
  console.error(`${path} can't be read as a Word file: ${error.message}`)
  process.exit(1)
}

/** A Word file is a ZIP archive, whose directory stands at its end. */
function readEntry(archive, wanted) {
  const end = archive.lastIndexOf('PK\x05\x06', undefined, 'latin1')
  if (end < 0) throw new Error('it is no ZIP archive')
  let entry = archive.readUInt32LE(end + 16)
  for (let left = archive.readUInt16LE(end + 10); left > 0; left--) {
    const nameEnd = entry + 46 + archive.readUInt16LE(entry + 28)
    if (archive.toString('utf8', entry + 46, nameEnd) === wanted) {
      const header = archive.readUInt32LE(entry + 42)
      const start = header + 30 + archive.readUInt16LE(header + 26) + archive.readUInt16LE(header + 28)
      const content = archive.subarray(start, start + archive.readUInt32LE(entry + 20))
      const isCompressed = archive.readUInt16LE(entry + 10) !== 0
      return (isCompressed ? inflateRawSync(content) : content).toString('utf8')
    }
    entry = nameEnd + archive.readUInt16LE(entry + 30) + archive.readUInt16LE(entry + 32)
  }
  throw new Error('it holds no document')
}

function toMarkdown(xml) {
  const paragraphs = xml.match(/<w:p[ >].*?<\/w:p>/gs) ?? []
  return paragraphs
    .map(paragraph => {
      const [, level = 0] = /<w:pStyle w:val="Heading(\d)/.exec(paragraph) ?? []
      const mark = level ? `${'#'.repeat(level)} ` : paragraph.includes('<w:numPr>') ? '- ' : ''
      const parts = paragraph.matchAll(/<w:t(?: [^>]*)?>([^<]*)<|<w:(?:tab|br)\/>/g)
      const text = [...parts].map(([, words = ' ']) => words).join('')
      return text.trim() && mark + decode(text)
    })
    .filter(Boolean)
    .join('\n\n')
}

function decode(text) {
  return text.replace(/&(?:#x([\da-f]+)|#(\d+)|(\w+));/gi, (whole, hex, decimal, name) =>
    name ? (NAMED[name] ?? whole) : String.fromCodePoint(hex ? parseInt(hex, 16) : Number(decimal)),
  )
}

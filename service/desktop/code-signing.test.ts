import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { peHasAuthenticodeSignature } from './code-signing'

const folder = mkdtempSync(join(tmpdir(), 'program-'))
afterAll(() => rmSync(folder, { recursive: true }))

const PE32 = { magic: 0x10b, certificateEntry: 24 + 96 + 32 }
const PE32_PLUS = { magic: 0x20b, certificateEntry: 24 + 112 + 32 }

/** The headers of a Windows program, as far as they tell of a signature. */
function program({
  kind = PE32_PLUS,
  headerAt = 128,
  certificateSize = 4096,
  optionalHeaderSize = 240,
} = {}) {
  const bytes = Buffer.alloc(headerAt + 256)
  bytes.write('MZ')
  bytes.writeUInt32LE(headerAt, 0x3c)
  bytes.write('PE', headerAt)
  bytes.writeUInt16LE(optionalHeaderSize, headerAt + 20)
  bytes.writeUInt16LE(kind.magic, headerAt + 24)
  bytes.writeUInt32LE(0x9000, headerAt + kind.certificateEntry)
  bytes.writeUInt32LE(certificateSize, headerAt + kind.certificateEntry + 4)
  return bytes
}

test.each([
  ['a signed 64-bit program', program(), true],
  ['a signed 32-bit program', program({ kind: PE32 }), true],
  ['a header far into the file', program({ headerAt: 9000 }), true],
  ['an empty certificate table', program({ certificateSize: 0 }), false],
  ['an unknown kind of program', program({ kind: { ...PE32, magic: 0x107 } }), false],
  ['a header that is too small', program({ optionalHeaderSize: 95 }), false],
  ['a header beyond the end', program().subarray(0, 100), false],
  ['another kind of file', Buffer.from('#!/bin/sh'), false],
])('%s', (_case, bytes, signed) => {
  const file = join(folder, 'program.exe')
  writeFileSync(file, bytes)
  expect(peHasAuthenticodeSignature(file)).toBe(signed)
})

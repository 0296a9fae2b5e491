import { closeSync, openSync, readSync } from 'node:fs'
import { app } from 'electron'

let cachedSigned: boolean | undefined

/** Whether the installed Windows program carries a code signature. */
export function isCurrentExecutableCodeSigned(): boolean {
  cachedSigned ??= app.isPackaged && isCodeSigned(process.execPath)
  return cachedSigned
}

function isCodeSigned(file: string): boolean {
  try {
    return peHasAuthenticodeSignature(file)
  } catch {
    // A program that can't be checked counts as unsigned.
    return false
  }
}

/** Where the data directories begin, counted from the PE header, for each kind of optional header. */
const DATA_DIRECTORIES = new Map([
  [0x10b, 24 + 96],
  [0x20b, 24 + 112],
])
const CERTIFICATE_TABLE = 4

/** Whether a Windows program has a certificate table. Whether the signature holds is the system's to judge. */
export function peHasAuthenticodeSignature(file: string): boolean {
  const handle = openSync(file, 'r')
  try {
    const start = readAt(handle, 0, 64)
    if (start.toString('latin1', 0, 2) !== 'MZ') return false
    const header = readAt(handle, start.readUInt32LE(0x3c), 256)
    if (header.toString('latin1', 0, 4) !== 'PE\0\0') return false
    const optionalHeaderSize = header.readUInt16LE(20)
    const directories = DATA_DIRECTORIES.get(header.readUInt16LE(24))
    if (optionalHeaderSize < 96 || directories === undefined) return false
    const entry = directories + 8 * CERTIFICATE_TABLE
    return header.readUInt32LE(entry) > 0 && header.readUInt32LE(entry + 4) > 0
  } finally {
    closeSync(handle)
  }
}

/** Bytes beyond the end of the file are zero. */
function readAt(handle: number, position: number, length: number): Buffer {
  const bytes = Buffer.alloc(length)
  readSync(handle, bytes, 0, length, position)
  return bytes
}

import { gzipSync } from 'node:zlib'

const BLOCK = 512

/** A package as registries send it, made of files by their paths. */
export function tarball(files: Record<string, string>): Buffer {
  const parts = Object.entries(files).flatMap(([path, text]) => {
    const content = Buffer.from(text)
    return [headerOf(path, content.length), content, Buffer.alloc(-content.length & (BLOCK - 1))]
  })
  return gzipSync(Buffer.concat([...parts, Buffer.alloc(2 * BLOCK)]))
}

function headerOf(path: string, size: number): Buffer {
  const header = Buffer.alloc(BLOCK)
  header.write(path)
  header.write('0000644', 100)
  header.write(size.toString(8).padStart(11, '0'), 124)
  header.write('00000000000', 136)
  header.write('0', 156)
  header.write('ustar\u000000', 257)
  // The checksum counts its own eight bytes as blanks.
  const checksum = header.reduce((sum, byte) => sum + byte, 8 * 32)
  header.write(`${checksum.toString(8).padStart(6, '0')}\u0000 `, 148)
  return header
}

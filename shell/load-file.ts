import { readFile } from 'node:fs/promises'
import { extname } from 'node:path'
import { fileURLToPath } from 'node:url'

const TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.woff2': 'font/woff2',
  '.wasm': 'application/wasm',
}

/** Reads a file as Electron's `fetch` does, with a content type by the file's ending. Node's `fetch` reads no files. */
export async function loadFile(address: string): Promise<Response> {
  const path = fileURLToPath(address)
  return new Response(await readFile(path), {
    headers: { 'content-type': TYPES[extname(path).toLowerCase()] ?? 'application/octet-stream' },
  })
}

import { extractText } from 'unpdf'

/** The text of each page. */
export async function readPdf(bytes: Uint8Array): Promise<string[]> {
  if (!('Iterator' in globalThis)) provideIterator()
  return (await extractText(bytes)).text
}

/** The reader extends the global `Iterator`, which Node.js has from version 22 on. */
function provideIterator(): void {
  const prototype: unknown = Object.getPrototypeOf(Object.getPrototypeOf([][Symbol.iterator]()))
  Object.assign(globalThis, { Iterator: Object.assign(() => undefined, { prototype }) })
}

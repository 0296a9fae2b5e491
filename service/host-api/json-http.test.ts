/*
 * Feeds `parseJsonBody` from in-memory streams to check that its error keeps the body's text to
 * itself and that reading stops at the size limit.
 */
import type { IncomingMessage } from 'node:http'
import { Readable } from 'node:stream'
import { expect, test } from 'vitest'
import { parseJsonBody } from './json-http'

/**
 * With `objectMode: false` the strings arrive as Buffers, as from a real request, so the limit
 * counts bytes.
 */
const read = (parts: Iterable<string>, maxBytes?: number) =>
  parseJsonBody(Readable.from(parts, { objectMode: false }) as IncomingMessage, maxBytes)

test('the complaint about a body that is no JSON doesn’t quote it', async () => {
  expect(await read(['{"apiKey": "sk-', 'secret"}'])).toEqual({ apiKey: 'sk-secret' })
  await expect(read(['sk-secret'])).rejects.toThrow(/^The request holds no valid JSON$/)
})

test('a body that never ends is refused', async () => {
  function* endless() {
    for (;;) yield 'x'.repeat(100)
  }
  await expect(read(endless(), 1000)).rejects.toThrow('The request is too long')
})

import { inflateSync } from 'node:zlib'
import { expect, test } from 'vitest'
import { makePdfFile } from './pdf-file'

test('a Chinese date isn’t half bold: its signs have no bold letters', async () => {
  const isBold = async (text: string) => (await makePdfFile('会议', text)).includes('Helvetica-Bold')
  expect([await isBold('**5月5日**'), await isBold('**5 May**')]).toEqual([false, true])
})

test('the lines of a list item stand below each other, right of its dot', async () => {
  const file = await makePdfFile('Risks', `- ${'Nobody learns a new routine in an afternoon. '.repeat(4)}`)
  const page = inflateSync(file.subarray(file.indexOf('stream\n') + 'stream\n'.length)).toString('latin1')
  const [, dot, ...lines] = Array.from(page.matchAll(/([\d.]+) [\d.]+ Tm/g), ([, left]) => Number(left))
  expect(lines.length).toBeGreaterThan(1)
  expect(new Set(lines).size).toBe(1)
  expect(lines[0]).toBeGreaterThan(dot ?? 0)
})

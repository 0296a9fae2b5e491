/*
 * Makes small PDF files and checks them by their bytes: the fonts they name and the left edges of
 * their lines.
 */
import { inflateSync } from 'node:zlib'
import { expect, test } from 'vitest'
import { makePdfFile } from './pdf-file'

test('a Chinese date isn’t half bold: its signs have no bold letters', async () => {
  // So few Chinese signs that a computer without a font for them writes the document all the same.
  const isBold = async (date: string) => {
    const text = `The cold store opens on **${date}**, and the electrician comes a week before.`
    // The title is drawn bold too, so it needs a Chinese sign: without one it would itself bring
    // in Helvetica-Bold.
    return (await makePdfFile('Rotterdam 会', text)).includes('Helvetica-Bold')
  }
  expect([await isBold('5月5日'), await isBold('5 May')]).toEqual([false, true])
})

test('the lines of a list item stand below each other, right of its dot', async () => {
  const file = await makePdfFile('Risks', `- ${'Nobody learns a new routine in an afternoon. '.repeat(4)}`)
  const page = inflateSync(file.subarray(file.indexOf('stream\n') + 'stream\n'.length)).toString('latin1')
  // Each "Tm" places a piece of text. The first is the title's and is skipped.
  const [, dot, ...lines] = Array.from(page.matchAll(/([\d.]+) [\d.]+ Tm/g), ([, left]) => Number(left))
  expect(lines.length).toBeGreaterThan(1)
  expect(new Set(lines).size).toBe(1)
  expect(lines[0]).toBeGreaterThan(dot ?? 0)
})

import { expect, test } from 'vitest'
import { makePdfFile } from './pdf-file'

test('a Chinese date isn’t half bold: its signs have no bold letters', async () => {
  const isBold = async (text: string) => (await makePdfFile('会议', text)).includes('Helvetica-Bold')
  expect([await isBold('**5月5日**'), await isBold('**5 May**')]).toEqual([false, true])
})

import { expect, test } from 'vitest'
import { mergeTernWickSection } from './context-section'

const [BEGIN, END] = ['<!-- pendrix:begin -->', '<!-- pendrix:end -->']
const block = (text: string) => `${BEGIN}\n${text}\n${END}`

test.each([
  ['text without a section', 'Mine\n\n', `Mine\n\n${block('new')}\n`],
  ['an earlier section', ` Mine ${block('old')}\t mine`, ` Mine ${block('new')}\t mine`],
  ['a begin marker without an end', `a ${BEGIN} b`, `a ${BEGIN} b\n\n${block('new')}\n`],
  ['one before the section', `a ${BEGIN} b ${block('old')} c`, `a ${BEGIN} b ${block('new')} c`],
  ['an end marker before the section', `a ${END} b ${block('old')}`, `a ${END} b ${block('new')}`],
  ['an end marker behind it', `${block('old')} a ${END} b`, `${block('new')} a ${END} b`],
  ['other line ends than the section’s', `a\r\n${block('old')}\r\n`, `a\r\n${block('new')}\r\n`],
  ['line ends of Windows', 'a\r\nb\r\n', `a\r\nb\r\n\r\n${block('new').replaceAll('\n', '\r\n')}\r\n`],
])('%s: the section is there, and the user’s text is what it was', (_, text, merged) => {
  expect(mergeTernWickSection(text, '\n new\n\n')).toBe(merged)
  expect(mergeTernWickSection(merged, 'new')).toBe(merged)
})

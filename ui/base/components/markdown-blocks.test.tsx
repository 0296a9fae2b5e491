/*
 * Renders each block on its own and compares the joined HTML with that of the whole text, then
 * checks where a long list is cut.
 */
import { renderToStaticMarkup } from 'react-dom/server'
import Renderer from 'react-markdown'
import gfm from 'remark-gfm'
import { expect, test } from 'vitest'
import { markdownBlocks } from './markdown-blocks'

const html = (text: string) =>
  renderToStaticMarkup(<Renderer remarkPlugins={[gfm]}>{text}</Renderer>).replaceAll(/\s+/g, ' ')

/**
 * Its second statement starts a line after a gap, which outside a fence would begin a new block.
 */
const code = '```ts\nconst a = 1\n\nconst b = 2\n```'

test.each([
  ['paragraphs', 'One\ntwo\n\nThree **four**\n\n\nFive', 3],
  ['a list with empty lines, and text after it', '- a\n\n- b\n\n  more of b\n\n1. c\n\nText', 3],
  ['code with empty lines', `Before\n\n${code}\n\nAfter`, 3],
  ['code inside an item', '- a\n\n  ```\n  x\n\n  y\n  ```\n\nAfter', 2],
  ['a fence inside a longer one', '````\n```\n\nstill code\n````\n\nAfter', 2],
  ['code that is still growing', 'Before\n\n```\nx\n\ny', 2],
  ['headings, tables and quotes', '# A\n\n| a | b |\n|---|---|\n| 1 | 2 |\n\n> q\n\n> r\n\n---\n\nend', 6],
  ['a link that is defined further down', 'See [this][1].\n\nMore\n\n[1]: https://kelvane.example', 1],
])('%s look the same when their blocks are parsed one by one', (_, text, count) => {
  const blocks = markdownBlocks(text)
  // Text left in one piece would pass the comparison below, too.
  expect(blocks).toHaveLength(count)
  expect(blocks.map(html).join(' ').replaceAll(/\s+/g, ' ')).toBe(html(text))
})

test('a long list is parsed in pieces, and its numbering goes on', () => {
  // Nine items of 64 characters and 22 of 65, line breaks included, make 2006, just over the limit
  // of 2000: item 32 opens the second block.
  const items = Array.from({ length: 60 }, (_, index) => `${index + 1}. ${'words '.repeat(10)}`)
  const [, first = '', second = '', ...rest] = markdownBlocks(`Steps:\n\n${items.join('\n')}`)
  expect(rest).toEqual([])
  // Untrimmed, the last line break would count as one more item.
  const count = first.trimEnd().split('\n').length
  expect(html(second)).toContain(`<ol start="${count + 1}">`)
})

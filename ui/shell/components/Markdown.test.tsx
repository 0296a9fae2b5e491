import { renderToStaticMarkup } from 'react-dom/server'
import { expect, test } from 'vitest'
import { Markdown } from './Markdown'

const draw = (text: string) => renderToStaticMarkup(<Markdown>{text}</Markdown>)

test('a picture is its words: nobody outside learns that the text is read', () => {
  expect(draw('![our office](https://spy.example/pixel.png)')).toContain('<p>our office</p>')
})

test('a small table is a table; one of a million cells stays text', () => {
  const table = (columns: number) =>
    `|${'a|'.repeat(columns)}\n|${'-|'.repeat(columns)}\n${'|b|\n'.repeat(columns)}`
  expect(draw(table(3))).toContain('<td>b</td>')
  expect(draw(`> ${table(1000).replaceAll('\n', '\n> ')}`)).toContain('<code>|a|a|')
})

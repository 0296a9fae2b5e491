import { renderToStaticMarkup } from 'react-dom/server'
import { expect, test } from 'vitest'
import { Markdown } from './Markdown'

const draw = (text: string) => renderToStaticMarkup(<Markdown>{text}</Markdown>)

test('a picture shows only its description, so that no server learns that the text is read', () => {
  expect(draw('![our office](https://spy.example/pixel.png)')).toContain('<p>our office</p>')
})

test('a small table is drawn as a table, one of a million cells as text', () => {
  const table = (columns: number) =>
    `|${'a|'.repeat(columns)}\n|${'-|'.repeat(columns)}\n${'|b|\n'.repeat(columns)}`
  expect(draw(table(3))).toContain('<td>b</td>')
  expect(draw(`> ${table(1000).replaceAll('\n', '\n> ')}`)).toContain('<code>|a|a|')
})

test('only web addresses become links, and the tooltip shows where they lead', () => {
  expect(draw('[bank.example](https://other.example/)')).toContain('title="https://other.example/"')
  for (const address of [
    'javascript:alert(1)',
    '#/settings',
    '/index.html',
    '//other.example',
    'file:///etc',
  ])
    expect(draw(`[words](${address})`)).toContain('<p>words</p>')
})

test.each([
  ['a book', 'Some **words** more. '.repeat(30).concat('\n\n').repeat(2000)],
  ['a paragraph as long as a book', 'Some **words** more. '.repeat(50_000)],
  ['quotes in quotes', `${'> '.repeat(20_000)}**words**`],
  ['lists in lists', `${'- '.repeat(20_000)}**words**`],
])('%s is shown as plain text, since parsing it would freeze the page', (_, text) =>
  expect(draw(text)).toContain('**words**'),
)

test.each([
  ['会议时间：5月\n参会人员：张伟\r\n1、预算', '会议时间：5月|参会人员：张伟|1、预算'],
  ['张伟<br>李娜<BR />\n王芳', '张伟|李娜|王芳'],
  ['<br>\n**地点** 杭州', '|<strong>地点</strong> 杭州'],
  ['一\n\n<br/>\n\n二', '一</p><p>|</p><p>二'],
  ['<b>一</b>\n<!-- 二 -->', '&lt;b&gt;一&lt;/b&gt;|&lt;!-- 二 --&gt;'],
])('lines stay lines, and all HTML but "<br>" is text: %j', (text, html) =>
  expect(
    draw(text)
      .replaceAll(/<br\/>\s*/g, '|')
      .replaceAll(/\s+/g, ' '),
  ).toContain(`<p>${html}</p>`),
)

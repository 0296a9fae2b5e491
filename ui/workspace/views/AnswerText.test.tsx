import { renderToStaticMarkup } from 'react-dom/server'
import { expect, test } from 'vitest'
import '../../base/cloud/fake-page'
import { AnswerText } from './AnswerText'

test.each([
  ['a letter', 'Dear Mira,\nit starts in May.\r\nBen', 'Dear Mira,|it starts in May.|Ben'],
  ['hard breaks, which count once', 'Dear Mira,  \nit starts\\\nin May.', 'Dear Mira,|it starts|in May.'],
  [
    'a source and a link',
    'In May [1].\nSee [the\nplan](https://kelvane.test/).',
    'In May [1].|See the|plan.',
  ],
  ['placeholders, which look like HTML', '<Your name>\n<Your town>', '&lt;Your name&gt;|&lt;Your town&gt;'],
])('an answer keeps its lines: %s', (_, content, lines) => {
  const html = renderToStaticMarkup(<AnswerText content={content} />).replaceAll('\n', ' ')
  expect(html.replaceAll(/ *<br\/> */g, '|').replaceAll(/<[^>]+>/g, '')).toBe(lines)
})

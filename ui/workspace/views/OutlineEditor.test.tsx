import { renderToStaticMarkup } from 'react-dom/server'
import { expect, test } from 'vitest'
import '../../base/cloud/fake-page'
import { OutlineEditor } from './OutlineEditor'

test('of a title only the number of its own place is left out', () => {
  const titles = ['01 Goals', '02 Left out', '03 Risks', '30 天行动计划', '10 biggest risks']
  const outline = titles.map((title, at) => ({ id: title, title, enabled: at !== 1 }))
  const html = renderToStaticMarkup(<OutlineEditor readOnly outline={outline} onChange={() => undefined} />)
  const shown = [...html.matchAll(/<li>(.*?)<\/li>/g)].map(([, title]) => title)
  expect(shown).toEqual(['Goals', 'Risks', '30 天行动计划', '10 biggest risks'])
})

/*
 * Renders a line of two million characters with an equally long translation; each is cut to
 * 100,000, the rest is markup.
 */
import { renderToStaticMarkup } from 'react-dom/server'
import { expect, test } from 'vitest'
import { SpokenLine } from './SpokenLine'

test('of a line of megabytes only the beginning is drawn', () => {
  const text = 'word '.repeat(400_000)
  const line = { id: '1', speaker: '1', time: '00:00', text, translation: text }
  expect(renderToStaticMarkup(<SpokenLine line={line} translated />).length).toBeLessThan(201_000)
})

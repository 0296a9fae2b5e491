/*
 * Checks that failures turn into the right words for the user. The first table is built from
 * `REASONS` itself, so a sentence added there is tested without a change here. The second lists
 * whole messages, with reasons inside reasons and one unknown text.
 */
import { REASONS } from '#contract/reasons'
import { expect, test } from 'vitest'
import '../cloud/fake-page'
import { getTranslator } from '../i18n/i18n'
import { errorWords } from './error-words'

const VALUE = /{(\w+)}/g
/**
 * Keeps the plain strings of each row, paired with their reason; other entries are skipped.
 */
const sentences = Object.entries(REASONS).flatMap(([reason, row]) =>
  row.flatMap(sentence => (typeof sentence === 'string' ? [[sentence, reason]] : [])),
)

test.each(sentences)('“%s” has a text of its own, with the values that it names', (sentence, reason) => {
  // For a sentence such as "Cannot open {file}" this gives { file: 'a file' }, and the message
  // below becomes "Error: Cannot open a file".
  const values = Object.fromEntries([...sentence.matchAll(VALUE)].map(([, name]) => [name, `a ${name}`]))
  const words = errorWords(`Error: ${sentence.replaceAll(VALUE, 'a $1')}`)
  expect(words).toBe(getTranslator('reasons')(reason, values))
  // The comparison above can't notice a placeholder left unfilled, as both sides would contain it.
  expect(words).not.toContain('{{')
})

// A known inner reason replaces the outer one, and an unknown message comes back unchanged.
test.each([
  ['Connection error: fetch failed', 'The network can’t be reached. Check your connection.'],
  [
    'Failed to store API key: Error: ENOSPC: no space left on device',
    'The disk is full. Free up some space, then try again.',
  ],
  [
    "Connection error: telegram.test can't be reached (fetch failed)",
    'telegram.test can’t be reached (fetch failed)',
  ],
  ['OAuth error: access_denied', 'The sign-in was declined'],
  ["llm.test can't be reached (fetch failed)", 'llm.test can’t be reached (fetch failed)'],
  ['Failed to store API key: EIO', 'The API key could not be saved: EIO'],
  ['OpenAI token exchange failed (400): Two\nlines', 'The provider refused the sign-in (Two\nlines)'],
  ['RPC timeout: cron.list', 'Request timed out. Try again later.'],
  ['Timed out after 60000ms', 'No answer after 60 seconds'],
  ['Whatever it is', 'Whatever it is'],
])('%s', (error, words) => expect(errorWords(error)).toBe(words))

/*
 * Checks how a speaker's name is labelled and how colours are dealt out, on plain strings and maps
 * without rendering.
 */
import { expect, test } from 'vitest'
import { assignVoices, formatSpeakerLabel } from './speakers'

test.each([
  ['3', 'Speaker', 'Speaker3', 'a number alone tells nobody anything'],
  ['Speaker 3', 'Speaker', 'Speaker 3', 'the cloud has written the label itself'],
  ['说话人2', '说话人：', '说话人2', 'the colon belongs to the label, not to the name'],
  ['speaker 3', 'Sprecher', 'speaker 3', 'it did so in the language of the speech'],
  ['  ', 'Speaker', 'Somebody', 'nobody was recognised'],
])('speaker "%s" under the label "%s" reads "%s": %s', (speaker, label, expected) => {
  expect(formatSpeakerLabel(speaker, label, 'Somebody')).toBe(expected)
})

test('a speaker has one colour in all lines of a meeting, a seventh the first one again', () => {
  const lines = (speakers: string) => speakers.split('').map(speaker => ({ speaker }))
  const spoken = assignVoices(lines('aba'))
  // Starts from a = 1 and b = 2, so c gets (2 % 6) + 1 = 3, and g, with six known, (6 % 6) + 1 =
  // 1.
  const both = assignVoices(lines('cabdefg'), spoken)
  expect(Object.fromEntries(both)).toEqual({ a: 1, b: 2, c: 3, d: 4, e: 5, f: 6, g: 1 })
  // With nobody new the very same map comes back, hence the test of identity.
  expect(assignVoices(lines('gb'), both)).toBe(both)
})

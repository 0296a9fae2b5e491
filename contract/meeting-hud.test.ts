/*
 * Checks that actions survive being written and read back, and that damaged actions or states give
 * undefined or harmless values.
 */
import { expect, test } from 'vitest'
import { readMeetingHudAction, readMeetingHudState, writeMeetingHudAction } from './meeting-hud'

test.each([
  { name: 'end' },
  { name: 'audioLang', code: 'yue' },
  { name: 'micInput', deviceId: 'a:b%', label: 'Mikrofon “Süd”', groupId: '7' },
  { name: 'micInput', deviceId: '' },
] as const)('an action arrives as it was sent: $name', action => {
  // `toEqual` ignores undefined fields, so a microphone without label and group matches, though
  // the reader returns both keys.
  expect(readMeetingHudAction(writeMeetingHudAction(action))).toEqual(action)
})

// In the last case each of the 4000 blanks becomes "%20", 12,000 characters already, so only the
// length limit refuses this otherwise valid record.
test.each([
  ['close', 'an unknown word'],
  ['micInput:%', 'no percent-encoded text'],
  ['micInput:7', 'no record'],
  ['micInput:%7B%22l%22%3A%22x%22%7D', 'a microphone without an id'],
  [`micInput:${encodeURIComponent(`{"d":"${' '.repeat(4000)}"}`)}`, 'too long'],
])('"%s" is no action: %s', action => expect(readMeetingHudAction(action)).toBeUndefined())

test('a state that lacks everything is one of a meeting that has ended', () => {
  expect(readMeetingHudState({})).toMatchObject({
    active: false,
    networkOnline: true,
    elapsedSec: 0,
    liveTranscriptMode: 'asr',
    lastLine: null,
  })
  expect(readMeetingHudState(null)).toBeUndefined()
})

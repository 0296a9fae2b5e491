/*
 * Plays messages of speech recognition and translation into one builder and checks which line each
 * of them lands in. Equal ids mean that a message went on with a line, a new id that it began
 * another, and undefined that it changed nothing to show yet. A cut stands between messages where
 * the stream is interrupted, so the order of calls is part of each case. The builder is made anew
 * per test because lines and the start of the clock carry over from one message to the next.
 */
import { beforeEach, expect, test } from 'vitest'
import { LiveLineBuilder } from './live-line-builder'

let builder: LiveLineBuilder
beforeEach(() => (builder = new LiveLineBuilder()))

/**
 * An `errCode` of '1' leaves the line open for more words, '0' closes it.
 */
const spoken = (result: string, errCode: string, timestamp?: unknown, Begin?: number) =>
  builder.add({ type: 'asr_result', timestamp, data: { result, errCode, Begin, spkid: 2 } })

test('fragments refine a line until a final one closes it', () => {
  // The last time stamp is in milliseconds, the others are in seconds. It lies 75.9 seconds after
  // the first, hence 01:15. A line keeps the time of its first fragment, so the final one two
  // seconds later still reads 00:00.
  const lines = [
    spoken('Good', '1', 1_700_000_000),
    spoken('Good mor', '1', 1_700_000_001),
    spoken('Good morning', '0', 1_700_000_002),
    spoken('Let us', '1', 1_700_000_075_900),
  ]
  expect(new Set(lines.map(line => line?.id)).size).toBe(2)
  expect(lines[2]).toMatchObject({ id: lines[0]?.id, text: 'Good morning', time: '00:00', speaker: '2' })
  expect(lines[3]).toMatchObject({ text: 'Let us', time: '01:15' })
})

// Neither value tells lines apart, so the old line must not be overwritten just because both begin
// at the same place.
test.each([undefined, 0])('a line that was cut off keeps its words when each one begins at %s', begin => {
  const before = spoken('Good', '1', 1_700_000_000, begin)
  builder.cut()
  expect(spoken('Let us', '1', 1_700_000_009, begin)).toMatchObject({ text: 'Let us', time: '00:09' })
  expect(spoken('Let us go', '1', 1_700_000_010, begin)?.id).not.toBe(before?.id)
})

// Here the equal `Begin` decides, even though 'Could' has turned into 'Good morning'. The line
// keeps its first time, not 00:09.
test.each(['asr_result', 'translation_result'])(
  'a line goes on as %s after a cut when it is still being said',
  type => {
    const before = spoken('Could', '1', 1_700_000_000, 60_400)
    builder.cut()
    const data = { result: 'Good morning', errCode: '0', Begin: 60_400 }
    const after = builder.add({ type, timestamp: 1_700_000_009, data })
    expect(after).toMatchObject({ id: before?.id, text: 'Good morning', time: '00:00' })
  },
)

test('a translation that is switched on and off again within a line takes no words away', () => {
  builder.cut()
  builder.cut()
  // The cloud obeys one after the other, and only now.
  const before = spoken('Good', '1', 1_700_000_000, 400)
  builder.add({ type: 'translation_result', data: { result: 'Good morning', errCode: '0', Begin: 400 } })
  // 1900 is another beginning than 400, so these words need a line of their own, although two cuts
  // came before.
  expect(spoken('Let us', '1', 1_700_000_002, 1900)?.id).not.toBe(before?.id)
})

/**
 * No `Begin` is passed, so in these cases the words have to tell which line is meant.
 */
const translated = (result: string, trans: string, errCode: string, timestamp?: number) =>
  builder.add({ type: 'translation_result', timestamp, data: { result, trans, errCode } })

test('translated and spoken lines run on the same clock', () => {
  spoken('Good morning', '0', 1_700_000_000)
  expect(translated('Welcome', 'Willkommen', '0', 1_700_000_003)).toMatchObject({
    text: 'Welcome',
    translation: 'Willkommen',
    time: '00:03',
  })
})

test('a line that comes anew without the place where it begins goes on when its words do', () => {
  const line = spoken('Good morning', '1')
  builder.cut()
  // 'Good' is less than the line already shows; taking it over would make words vanish.
  expect(spoken('Good', '1')).toBeUndefined()
  expect(spoken('Good morning all', '1')).toMatchObject({ id: line?.id, text: 'Good morning all' })
  // The same sentence comes translated, and later than it was heard.
  expect(translated('Good morning', 'Guten Morgen', '1')).toBeUndefined()
  expect(spoken('Good morning all.', '0')?.id).toBe(line?.id)
  const translation = translated('Good morning all.', 'Guten Morgen allerseits.', '0')
  expect(translation).toMatchObject({ id: line?.id, translation: 'Guten Morgen allerseits.' })
  // Somebody says the same again.
  expect(translated('Good morning all.', 'Guten Morgen allerseits.', '0')?.id).not.toBe(line?.id)
  builder.cut()
  expect(spoken('Good morning all.', '0')?.id).not.toBe(line?.id)
})

test('a translation catches up with the lines that were spoken shortly before it was asked for, and since', () => {
  const ids = ['Yes.', 'Yes.', 'We have time.'].map(line => spoken(line, '0')?.id)
  builder.cut()
  ids.push(spoken('Who', '1')?.id)
  // Equal sentences are matched in the order in which they were spoken: the first 'Ja.' goes to
  // the first 'Yes.', the second to the next.
  expect(translated('Yes.', 'Ja.', '0')?.id).toBe(ids[0])
  expect(translated('Yes.', 'Ja.', '0')?.id).toBe(ids[1])
  expect(translated('We have', 'Wir haben', '1')).toBeUndefined()
  expect(translated('We have time.', 'Wir haben Zeit.', '0')?.id).toBe(ids[2])
  expect(translated('Who begins?', 'Wer beginnt?', '0')?.id).toBe(ids[3])
})

test('a repeated answer isn’t taken for one that was said before the last translated line', () => {
  const ids = ['是的。', '我们先看一下预算。', '谁来写报告？'].map(line => spoken(line, '0')?.id)
  builder.cut()
  expect(translated('我们先看一下预算。', 'First the budget.', '0')?.id).toBe(ids[1])
  // The second line has just been translated, so the first is no longer a candidate. The new line
  // must not use up the third one either, which is still found below.
  expect(ids).not.toContain(translated('是的。', 'Yes.', '0')?.id)
  expect(translated('谁来写报告？', 'Who writes the report?', '0')?.id).toBe(ids[2])
})

// Punctuation and case don't count, but digits and vowel signs do: page 5 isn't page 6. Text
// without any letters or digits matches nothing, or it would fit every line.
test.each([
  ['我们先看一下预算', '我们先看一下，预算。', true],
  ['guten morgen wir', 'Guten Morgen, wir haben Zeit.', true],
  ['第５页', '第６页。', false],
  ['हाँ', 'हूँ।', false],
  ['👍', '好的。', false],
  ['……', '好的。', false],
])('“%s” and “%s” are one line: %s', (begun, whole, isOne) => {
  const line = spoken(begun, '1')
  builder.cut()
  expect(translated(whole, 'translated', '0')?.id === line?.id).toBe(isOne)
})

test('a line isn’t taken for another one that only begins with the same words', () => {
  const cutOff = spoken('I', '1')
  builder.cut()
  const closed = spoken('No', '0')
  const ids = [cutOff?.id, closed?.id]
  expect(ids).not.toContain(spoken('I agree', '0')?.id)
  builder.cut()
  // 'No' may still become the closed line, so nothing is shown until 'Not now' proves to be a
  // different word.
  expect(translated('No', 'Nein', '1')).toBeUndefined()
  expect(ids).not.toContain(translated('Not now', 'Jetzt nicht', '1')?.id)
})

// Minutes run on past 59 instead of turning into hours, and an offset below zero counts as the
// start.
test.each([
  [5000, '00:05'],
  [3_600_000, '60:00'],
  [-3, '00:00'],
])('without a time stamp the offset of %i ms counts', (offset, time) =>
  expect(spoken('Hello', '0', undefined, offset)?.time).toBe(time),
)

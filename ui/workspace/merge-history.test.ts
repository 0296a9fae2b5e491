import { expect, test } from 'vitest'
import { mergeHistory } from './merge-history'
import type { ShownMessage } from './run-state'

/** "q1=Hi" is a question with its words, "a1" an answer, "e1" an error. Only this window has messages with "!", or has sent those with "?". */
const list = (text: string): ShownMessage[] =>
  text
    .split(' ')
    .filter(Boolean)
    .map(word => {
      const [id = '', content = id] = word.replace(/[!?]/, '').split('=')
      const role = id.startsWith('a') ? 'assistant' : id.startsWith('e') ? 'error' : 'user'
      const parentMessageId = role === 'error' ? id.replace('e', 'q') : undefined
      const local = word.endsWith('!') ? 'unsent' : word.endsWith('?') ? 'sent' : undefined
      return { id, role, content, createdAt: 1, parentMessageId, local }
    })

test.each([
  ['a question to which the cloud has given another id is shown once', 'q1=Hi a1', 'c1=Hi a1', 'c1 a1'],
  ['a question on its way stays at the end', 'q1 a1 q2!', 'q1 a1', 'q1 a1 q2'],
  [
    'a question that failed stays where it was, with its error',
    'q1 a1 q2! e2! q3=Hi',
    'q1 a1 c3=Hi a3',
    'q1 a1 q2 e2 c3 a3',
  ],
  ['a failed first question stays first', 'q1! e1! q2=Hi a2', 'c2=Hi a2', 'q1 e1 c2 a2'],
  [
    'a question that seemed to fail, but was answered, loses its error',
    'q1 a1 q2=Hi! e2!',
    'q1 a1 c2=Hi a2',
    'q1 a1 c2 a2',
  ],
  ['a question isn’t taken for the same one asked long ago', 'c1=Hi a1 q2=Hi!', 'c1=Hi a1', 'c1 a1 q2'],
  ['a question taken after the next one is shown once', 'q1=Hi? e1 c2 a2', 'c2 a2 c1=Hi', 'c2 a2 c1'],
  ['the same question, asked long ago, stays', 'c1=Hi a1 c2 a2', 'c2 a2 c3=Hi', 'c1 a1 c2 a2 c3'],
  ['older pages stay', 'q1 a1 q2 a2', 'q2 a2 q3', 'q1 a1 q2 a2 q3'],
  ['a question that was asked before the conversation was loaded comes last', 'q9!', 'q1 a1', 'q1 a1 q9'],
])('%s', (_, before, page, merged) =>
  expect(
    mergeHistory(list(before), list(page))
      .map(({ id }) => id)
      .join(' '),
  ).toBe(merged),
)

test('an unchanged message stays the same object', () => {
  const before = list('q1 a1')
  const merged = mergeHistory(before, list('q1 a1=changed'))
  expect(merged[0]).toBe(before[0])
  expect(merged[1]?.content).toBe('changed')
})

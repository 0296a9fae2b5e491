import { expect, test } from 'vitest'
import { mergeHistory } from './merge-history'
import type { ShownMessage } from './run-state'

/** "q" asks and "a" answers; what stands before "!" is only here. */
const list = (text: string): ShownMessage[] =>
  text
    .split(' ')
    .filter(Boolean)
    .map(word => {
      const [id = '', content = id] = word.replace('!', '').split('=')
      const role = id.startsWith('a') ? 'assistant' : id.startsWith('e') ? 'error' : 'user'
      const parentMessageId = role === 'error' ? id.replace('e', 'q') : undefined
      return { id, role, content, createdAt: 1, parentMessageId, local: word.endsWith('!') || undefined }
    })

test.each([
  ['what the cloud has taken under another name comes once', 'q1=Hi a1', 'c1=Hi a1', 'c1 a1'],
  ['a question on its way stays at the end', 'q1 a1 q2!', 'q1 a1', 'q1 a1 q2'],
  [
    'a question that failed stays where it was, with its error',
    'q1 a1 q2! e2! q3=Hi',
    'q1 a1 c3=Hi a3',
    'q1 a1 q2 e2 c3 a3',
  ],
  ['so does the very first question', 'q1! e1! q2=Hi a2', 'c2=Hi a2', 'q1 e1 c2 a2'],
  ['a question whose answer was lost is there', 'q1 a1 q2=Hi! e2!', 'q1 a1 c2=Hi a2', 'q1 a1 c2 a2'],
  ['the same question asked long ago doesn’t count', 'c1=Hi a1 q2=Hi!', 'c1=Hi a1', 'c1 a1 q2'],
  ['older pages stay', 'q1 a1 q2 a2', 'q2 a2 q3', 'q1 a1 q2 a2 q3'],
  ['a question joins a conversation that is new here', 'q9!', 'q1 a1', 'q1 a1 q9'],
])('%s', (_, before, page, merged) =>
  expect(
    mergeHistory(list(before), list(page))
      .map(({ id }) => id)
      .join(' '),
  ).toBe(merged),
)

test('an outline that the user has changed stays so', () => {
  const [outline] = list('a1')
  const mine = [{ id: '1', title: 'Mine', enabled: false }]
  const before = [{ ...outline, outline: mine, edited: true } as ShownMessage]
  expect(mergeHistory(before, list('a1=new'))[0]).toMatchObject({ content: 'new', outline: mine })
})

test('what is the same stays the same object', () => {
  const before = list('q1 a1')
  const merged = mergeHistory(before, list('q1 a1=changed'))
  expect(merged[0]).toBe(before[0])
  expect(merged[1]?.content).toBe('changed')
})

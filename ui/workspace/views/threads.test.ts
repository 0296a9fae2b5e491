import { expect, test } from 'vitest'
import type { ShownMessage } from '../run-state'
import { childFor, lowestOf, threadsOf, type Thread } from './threads'

const message = (id: string, role: ShownMessage['role'], more: Partial<ShownMessage> = {}): ShownMessage => ({
  id,
  role,
  content: id,
  createdAt: 10_000,
  ...more,
})

/** "plan(outline(result) answer)" */
const shape = (threads: readonly Thread[]): string =>
  threads
    .map(({ message: { id }, children }) => (children.length > 0 ? `${id}(${shape(children)})` : id))
    .join(' ')

const plan = message('plan', 'task_understanding')
const inPlan = { parentMessageId: 'plan' }

test.each<[string, ShownMessage[], string]>([
  [
    "a task's outline, its result and its answer",
    [
      plan,
      message('outline', 'report_outline', { ...inPlan, taskId: 'a' }),
      message('result', 'report_result', { parentMessageId: 'outline' }),
      message('answer', 'assistant', { anchorMessageId: 'plan', taskId: 'b' }),
    ],
    'plan(outline(result) answer)',
  ],
  ['an answer to the plan as a whole', [plan, message('answer', 'assistant', inPlan)], 'plan answer'],
  [
    'errors: of the plan, and of the whole question',
    [plan, message('e1', 'error', inPlan), message('e2', 'error', { ...inPlan, errorKind: 'permission' })],
    'plan(e1) e2',
  ],
  ['a message whose parent is gone', [message('a', 'error', { parentMessageId: 'gone' })], 'a'],
  [
    'the service’s reasoning, which isn’t shown',
    [message('why', 'reasoning'), message('answer', 'assistant')],
    'answer',
  ],
  [
    'the understanding of a question, before and after its plan',
    [
      message('early', 'task_progress', { content: 'Intent recognition', createdAt: 9000 }),
      plan,
      message('late', 'task_progress', { content: '理解意图', createdAt: 12_500 }),
    ],
    'plan late',
  ],
])('%s', (_, messages, expected) => expect(shape(threadsOf(messages))).toBe(expected))

test('an unchanged message keeps its thread', () => {
  const question = message('question', 'user')
  const outline = message('outline', 'report_outline', { ...inPlan, taskId: 'a' })
  const before = threadsOf([question, plan, outline])
  const after = threadsOf([question, plan, { ...outline, content: 'changed' }])
  expect(after[0]).toBe(before[0])
  expect(after[1]).not.toBe(before[1])
  expect(threadsOf([question, plan, outline])[0]).toBe(before[0])
})

test('a single message that names no task serves every task, but one of two serves none', () => {
  const progress = (id: string) => message(id, 'task_progress', inPlan)
  const found = (...children: ShownMessage[]) => {
    const [thread] = threadsOf([plan, ...children])
    return thread && childFor(thread, { id: 'a' }, 'task_progress')?.message.id
  }
  expect(found(progress('p1'))).toBe('p1')
  expect(found(progress('p1'), progress('p2'))).toBeUndefined()
  expect(found(progress('p1'), { ...progress('p2'), taskId: 'a' })).toBe('p2')
})

test('a report that is written above the last task isn’t news at the end of the page', () => {
  const tasks = [{ id: 'a' }, { id: 'b' }]
  const below = [
    message('plan', 'task_understanding', { tasks }),
    message('report outline', 'report_outline', { ...inPlan, taskId: 'a' }),
    message('slides outline', 'ppt_outline', { ...inPlan, taskId: 'b' }),
    message('report', 'report_result', { parentMessageId: 'report outline', taskId: 'a' }),
  ]
  expect(threadsOf(below).map(thread => lowestOf(thread).id)).toEqual(['slides outline'])
})

import type { WorkspaceRole } from '#contract/meeting-workspace'
import { describe, expect, test } from 'vitest'
import type { ShownMessage } from './run-state'
import { questionBehind, questionToRegenerate, subjectOf } from './subjects'

type Written = [id: string, role: WorkspaceRole, fields?: Partial<ShownMessage>]
const talkOf = (...written: Written[]): ShownMessage[] =>
  written.map(([id, role, fields]) => ({ id, role, content: '', createdAt: 1, ...fields }))

describe('the error', () => {
  const inPlan = (taskId?: string) => ({ parentMessageId: 'plan', taskId })
  const talk = talkOf(
    ['first', 'user'],
    ['unnamed', 'error'],
    ['plan', 'task_understanding'],
    ['second', 'user'],
    ['answer', 'assistant', { parentMessageId: 'second' }],
    ['slides', 'ppt_outline', inPlan('b')],
    ['about a task', 'error', inPlan('a')],
    ['about an outline’s task', 'error', inPlan('b')],
    ['about a plan', 'error', inPlan()],
    ['about an answer', 'error', { parentMessageId: 'answer' }],
    ['third', 'user'],
    ['with the service’s own id of a question', 'error', { parentMessageId: 'q' }],
    ['fourth', 'user'],
  )
  test.each([
    ['unnamed', 'first', 'first'],
    ['about a task', 'plan', 'first'],
    ['about an outline’s task', 'slides', 'first'],
    ['about a plan', 'plan', 'first'],
    ['about an answer', 'second', 'second'],
    ['with the service’s own id of a question', 'third', 'third'],
  ])('%s leads back to “%s” and the question “%s”', (id, subject, question) => {
    const error = talk.find(message => message.id === id) as ShownMessage
    expect([subjectOf(talk, error)?.id, questionBehind(talk, error)?.id]).toEqual([subject, question])
  })
})

describe('“Regenerate”', () => {
  const tasks = [{ id: 'a' }, { id: 'b' }]
  const plan: Written = ['plan', 'task_understanding', { tasks }]
  const answering = tasks.map(task => ({ ...task, type: 'answer' }))
  const answerTo = (taskId: string): Written => [taskId, 'assistant', { parentMessageId: 'plan', taskId }]
  const first: Written = ['first', 'user']
  const second: Written = ['second', 'user']
  const answer: Written = ['answer', 'assistant']
  const note: Written = ['note', 'system']
  test.each<[string, Written[], string[]]>([
    ['the last answer and below it', [first, ['part', 'assistant'], answer, note], ['answer', 'note']],
    ['no answer to an earlier question', [first, answer, note, second], []],
    ['the last answer of a plan', [first, plan, answerTo('a'), answerTo('b')], ['b']],
    ['no answer in a plan that makes documents', [first, plan, answerTo('a')], []],
    [
      'the last answer of a plan without documents, though a task has failed',
      [first, ['plan', 'task_understanding', { tasks: answering }], answerTo('a')],
      ['a'],
    ],
    [
      'the last answer, not what an earlier plan brings',
      [first, plan, second, answer, answerTo('a')],
      ['answer'],
    ],
  ])('stands at %s', (_, written, places) => {
    const talk = talkOf(...written)
    const found = talk.filter(({ id }) => questionToRegenerate(talk, id)).map(({ id }) => id)
    expect(found).toEqual(places)
  })
})

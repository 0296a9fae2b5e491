import type {
  MessageChange,
  RunEventType,
  TaskSnapshot,
  WorkspaceRunEvent,
} from '#contract/meeting-workspace'
import { describe, expect, test } from 'vitest'
import { EMPTY_RUN_STATE, reduceRunState, type RunAction, type ShownMessage } from './run-state'

const message = (
  id: string,
  role: ShownMessage['role'],
  fields: Partial<ShownMessage> = {},
): ShownMessage => ({
  id,
  role,
  content: id,
  createdAt: 1,
  ...fields,
})

let count = 0
const event = (
  eventType: RunEventType,
  of?: MessageChange,
  fields: Partial<WorkspaceRunEvent> = {},
): RunAction => ({
  type: 'event.received',
  event: { eventId: `${count++}`, runId: 'r', eventType, createdAt: 1, message: of, ...fields },
})
const delta = (id: string, content: string) => event('assistant.delta', message(id, 'assistant', { content }))
const progress = (...ids: string[]) =>
  event(
    'run.progress',
    message('p', 'task_progress', { tasks: ids.map(id => ({ id, status: 'running', progress: 40 })) }),
  )

const stateAfter = (...actions: RunAction[]) => actions.reduce(reduceRunState, EMPTY_RUN_STATE)
const shown = (...actions: RunAction[]) =>
  stateAfter(...actions).messages.map(({ id, content }) => (id === content ? id : `${id}: ${content}`))

test.each<[string, RunAction[], string[]]>([
  ['an answer grows', [delta('a', 'One '), delta('a', 'two')], ['a: One two']],
  [
    'a whole message replaces what has grown',
    [delta('a', 'One '), event('message.upsert', message('a', 'assistant', { content: 'All' }))],
    ['a: All'],
  ],
  [
    'an outline with the id of an answer doesn’t replace the answer',
    [delta('a', 'One'), event('message.upsert', message('a', 'report_outline')), delta('a', ' two')],
    ['a: One two', 'report_outline-a: a'],
  ],
  [
    'each task has its own progress',
    [progress('1', '2'), progress('1')],
    ['progress-r-1: p', 'progress-r-2: p'],
  ],
  [
    'a result removes its task’s progress message, even if only its outline names the task',
    [
      event('message.upsert', message('o', 'report_outline', { taskId: '1' })),
      progress('1', '2'),
      event('message.upsert', message('result', 'report_result', { parentMessageId: 'o' })),
    ],
    ['o', 'progress-r-2: p', 'result'],
  ],
  ['nothing of a run that has failed goes on', [progress('1'), event('run.failed')], []],
])('%s', (_, actions, messages) => expect(shown(...actions)).toEqual(messages))

test.each<[string, ShownMessage, MessageChange]>([
  [
    'an answer that gets its sources',
    message('a', 'assistant', { content: 'Text', taskId: '1', parentMessageId: 'plan' }),
    { id: 'a', citations: [{ id: 'c' }] },
  ],
  [
    'an outline that gets its template',
    message('o', 'report_outline', { taskId: '1', parentMessageId: 'plan', outline: [] }),
    { id: 'o', templateName: 'Weekly' },
  ],
])('%s keeps everything else', (_, before, change) => {
  const first = event('message.upsert', before)
  const known = stateAfter(first)
  const after = stateAfter(first, event('message.upsert', change, { parentMessageId: 'question' }))
  expect(after.messages).toEqual([{ ...known.messages[0], ...change }])
  expect(after.tasksById['1']?.status).toBe(known.tasksById['1']?.status)
})

test('progress of which only the changed fields come stays progress, in its plan', () => {
  const plan = message('plan', 'task_understanding', { tasks: [{ id: '1', title: 'Report' }] })
  const begun = message('p', 'task_progress', { taskId: '1', parentMessageId: 'plan' })
  const state = stateAfter(
    event('message.upsert', plan),
    event('message.upsert', begun),
    event('message.upsert', { id: 'p', content: 'writing' }, { parentMessageId: 'question' }),
  )
  expect(state.messages.slice(1)).toMatchObject([
    { role: 'task_progress', content: 'writing', parentMessageId: 'plan' },
  ])
  expect(state.tasksById['1']).toMatchObject({ title: 'Report', status: 'running' })
})

test('an event that comes twice counts once', () => {
  const twice = delta('a', 'One')
  expect(shown(twice, twice)).toEqual(['a: One'])
})

test.each<[RunEventType, object]>([
  ['run.completed', { status: 'completed', progress: 100 }],
  ['run.cancelled', { status: 'cancelled', progress: 40 }],
  ['run.failed', { status: 'running', progress: 40 }],
])('%s: the task that was running is %o', (end, task) =>
  expect(stateAfter(progress('1'), event(end)).tasksById['1']).toMatchObject(task),
)

test('a task that is complete stays so unless it fails', () => {
  const done = [progress('1'), event('message.upsert', message('a', 'assistant', { taskId: '1' }))]
  expect(stateAfter(...done, progress('1')).tasksById['1']?.status).toBe('completed')
})

describe('a snapshot', () => {
  const snapshot = (fields: Partial<TaskSnapshot>): RunAction => ({
    type: 'snapshot.received',
    snapshot: {
      runId: 'r',
      status: 'running',
      lastEventId: 'last',
      tasks: [{ id: '1', status: 'running' }],
      recentEvents: [
        {
          eventId: 'e',
          runId: 'r',
          eventType: 'message.upsert',
          createdAt: 1,
          message: message('a', 'assistant'),
        },
      ],
      latestProgress: [message('p', 'task_progress', { tasks: [{ id: '1', status: 'running' }] })],
      ...fields,
    },
  })

  test('brings a run that was begun elsewhere', () => {
    expect(shown(snapshot({}))).toEqual(['a', 'progress-r-1: p'])
    expect(stateAfter(snapshot({})).runsById['r']?.lastEventId).toBe('last')
  })

  test('leaves it to the stream to bring what is missing in its order', () => {
    const state = stateAfter(
      event('assistant.delta', message('b', 'assistant'), { eventId: 'first' }),
      snapshot({}),
    )
    expect(state.messages.map(({ id }) => id)).toEqual(['b', 'progress-r-1'])
    expect(state.runsById['r']?.lastEventId).toBe('first')
  })

  test('of a run that is over shows no progress', () => {
    const state = stateAfter(progress('1'), snapshot({ status: 'completed' }))
    expect(state.messages.map(({ role }) => role)).not.toContain('task_progress')
    expect(state.tasksById['1']?.status).toBe('completed')
  })
})

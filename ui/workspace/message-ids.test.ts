import type { MessageChange, TaskSnapshot } from '#contract/meeting-workspace'
import { expect, test } from 'vitest'
import '../base/cloud/fake-page'
import { pageWithOwnIds } from './message-ids'
import { EMPTY_RUN_STATE, reduceRunState, withReceived, type ShownMessage } from './run-state'
import { threadsOf, type Thread } from './views/threads'
import { readMessagePage } from './workspace-records'

/** What the service sends one after another. The answer and the outline have the same id. */
const sent: MessageChange[] = [
  { id: 'a', role: 'assistant', content: 'Answer' },
  { id: 'a', role: 'report_outline', content: 'Outline', outline: [] },
  { id: 'a', templateName: 'Weekly' },
  { id: 'r', role: 'report_result', content: 'Report', parentMessageId: 'a' },
]

const doors: Record<string, (before: readonly ShownMessage[], sent: MessageChange[]) => unknown> = {
  reply: withReceived,
  events: (messages, changes) =>
    changes.reduce(
      (state, { parentMessageId, ...message }, at) => {
        const fields = { eventId: `${at}`, runId: 'r', eventType: 'message.upsert', createdAt: 1 } as const
        return reduceRunState(state, {
          type: 'event.received',
          event: { ...fields, parentMessageId, message },
        })
      },
      { ...EMPTY_RUN_STATE, messages },
    ).messages,
}

const shape = (threads: readonly Thread[]): unknown[] =>
  threads.map(({ message: { content, templateName }, children }) => [
    content,
    ...(templateName ? [templateName] : []),
    ...shape(children),
  ])

test.each(sent.flatMap((_, known) => Object.keys(doors).map(door => [known, door] as const)))(
  'an outline that is called like an answer stands beside it with its report: %i messages in the history, the others in the %s',
  (known, door) => {
    const history = readMessagePage({ messages: sent.slice(0, known) }).messages
    const messages = doors[door]?.(history, sent.slice(known)) as ShownMessage[]
    expect(shape(threadsOf(messages))).toEqual([['Answer'], ['Outline', 'Weekly', ['Report']]])
  },
)

test.each([
  ['the outline', 1, 0],
  ['the answer', 0, 1],
])('the report stands in its outline when only %s was known before', (_, known, from) => {
  const page = readMessagePage({ messages: sent.slice(from) }).messages
  const messages = pageWithOwnIds(withReceived([], sent.slice(known, known + 1)), page)
  expect(shape(threadsOf(messages)).at(-1)).toEqual(['Outline', 'Weekly', ['Report']])
})

const progress: MessageChange = { id: 'p', role: 'task_progress', tasks: [{ id: 't' }] }

test.each<Partial<TaskSnapshot>>([
  { latestProgress: [progress], parentMessageId: 'a' },
  { latestProgress: [{ ...progress, parentMessageId: 'a' }] },
])('its progress stands in it: %o', fields => {
  const messages = withReceived([], sent.slice(0, 2))
  const snapshot = {
    latestProgress: [],
    ...fields,
    runId: 'r',
    status: 'running' as const,
    tasks: [],
    recentEvents: [],
  }
  const state = reduceRunState({ ...EMPTY_RUN_STATE, messages }, { type: 'snapshot.received', snapshot })
  expect(state.messages[2]?.parentMessageId).toBe(state.messages[1]?.id)
})

test('an outline takes the place of the progress that led to it, and its id', () =>
  expect(withReceived([], [progress, { id: 'p', role: 'report_outline' }])).toMatchObject([
    { id: 'p', role: 'report_outline' },
  ]))

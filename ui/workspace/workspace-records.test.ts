/*
 * Checks that the readers give well-typed values whatever the cloud sends. The samples of a
 * message, an event and a snapshot are built from one another, and the first test spoils them part
 * by part and compares the types of what is read with the sample. The later tests pin down single
 * conversions, the merging of records that share an id, and the fallbacks for a time and for
 * `hasMore`.
 */
import { expect, test } from 'vitest'
import '../base/cloud/fake-page'
import { readMessagePage, readRunEvent, readSnapshot } from './workspace-records'

const task = {
  id: 't',
  title: 'Report',
  status: 'running',
  type: 'report',
  progress: 40,
  progressLabel: 'reading',
}
/**
 * Each list in the samples holds a single item, because `fits` judges all items of a list by the
 * sample's first one.
 */
const message = {
  id: 'm',
  role: 'report_result',
  content: 'Text',
  createdAt: 1,
  parentMessageId: 'p',
  taskId: 't',
  tasks: [task],
  requiresConfirmation: false,
  citations: [{ id: 'c', index: 2, url: 'https://kelvane.test/', text: 'Quote', transcriptQuality: 'low' }],
  resultMeta: { title: 'Weekly', wordCount: 12, fileUrl: 'https://kelvane.test/report.docx' },
  actions: ['重试'],
  temporaryReference: {
    mode: 'files',
    meetingIds: ['1'],
    meetingNames: ['One'],
    attachmentIds: ['2'],
    fileNames: ['Two'],
  },
  outline: [{ id: 'o', title: 'Risks', enabled: true }],
  targetPageCount: 9,
}
const event = { eventId: 'e', runId: 'r', eventType: 'message.upsert', createdAt: 1, message }
const snapshot = {
  runId: 'r',
  status: 'running',
  tasks: [task],
  recentEvents: [event],
  latestProgress: [message],
}

/**
 * Reads through a whole page, so that what merging adds, such as the role of an answer, is tested
 * too. Gives undefined if the message was dropped.
 */
const readMessage = (value: unknown) => readMessagePage({ messages: [value] }).messages[0]

const ODD = [null, 17, -1, 'a word', 'javascript:alert(1)', true, [], {}, [null], [[]]]

/** The record with each odd value in the place of each of its parts. */
function* spoiled(value: unknown): Generator<unknown> {
  yield* ODD
  if (typeof value !== 'object' || value === null) return
  // One place is spoiled at a time, and the sample itself stays as it is, since `with` and the
  // spread make copies. `{ a: [1] }` gives 30 records: 10 in place of the whole, 10 in place of
  // `a` and 10 in place of the 1.
  for (const [key, part] of Object.entries(value))
    for (const odd of spoiled(part))
      yield Array.isArray(value) ? value.with(Number(key), odd) : { ...value, [key]: odd }
}

/** Whether each part of a value has the same type as that part of the sample. */
function fits(value: unknown, sample: unknown): boolean {
  if (Array.isArray(sample)) return Array.isArray(value) && value.every(item => fits(item, sample[0]))
  if (typeof sample !== 'object' || sample === null) return typeof value === typeof sample
  if (typeof value !== 'object' || value === null || Array.isArray(value)) return false
  // Goes through the fields that were read, not those of the sample: a field may be left out, and
  // one that the sample lacks is accepted.
  return Object.entries(value).every(([key, part]) => {
    const expected = (sample as Record<string, unknown>)[key]
    return expected === undefined || fits(part, expected)
  })
}

test.each<[string, object, (value: unknown) => unknown]>([
  ['a message', message, readMessage],
  ['an event', event, readRunEvent],
  ['a snapshot', snapshot, (value: unknown) => readSnapshot('r', value)],
])('whatever the cloud writes into %s, each part has its type', (_, sample, read) => {
  // The intact sample has to come through first. Otherwise a reader that refuses everything would
  // pass the check below, where undefined is a permitted answer.
  expect(read(sample)).toMatchObject(sample)
  const misread = [...spoiled(sample)].map(read).filter(value => value !== undefined && !fits(value, sample))
  expect(misread).toEqual([])
})

// `toMatchObject` ignores additional fields but compares the length of lists, so the task without
// an id must really be gone.
test.each([
  [
    { id: 7, role: 'what?', content: 12 },
    { id: '7', role: 'assistant', content: '12' },
  ],
  [{ id: 'a', anchorMessageId: 'q' }, { parentMessageId: 'q' }],
  [{ role: 'task_progress', taskId: 't' }, { taskId: 't' }],
  [{ id: 'a', createdAt: '2025-04-08T10:00:00Z' }, { createdAt: 1744106400000 }],
  [{ id: 'a', citations: [{ index: '3', url: 'javascript:alert(1)' }] }, { citations: [{ index: 3 }] }],
  [
    { id: 'a', tasks: [{ id: 't', status: 'done' }, { title: 'no id' }] },
    { tasks: [{ id: 't', status: 'completed' }] },
  ],
  [
    {
      id: 'a',
      outline: [{ id: 'o', title: 'Risks', enabled: 0, level: 2 }],
      tasks: [{ id: 't', room: 3 }],
    },
    { outline: [{ id: 'o', title: 'Risks', enabled: false, level: 2 }], tasks: [{ id: 't', room: 3 }] },
  ],
])('%o is read as %o', (record, read) => expect(readMessage(record)).toMatchObject(read))

// Five records become three messages. The last one has no role, and its id "b" fits both the
// answer and the second outline: it changes the outline, and the answer stays as it was.
test('an id that the history uses twice is one message; under another role it is a second one', () => {
  const outline = { id: 'a', role: 'report_outline', content: 'Outline', templateCode: 't', createdAt: 1 }
  const answer = { id: 'b', role: 'assistant', content: 'Answer', createdAt: 2 }
  const items = [{ id: 'o', title: 'Risks', enabled: true }]
  const later = { id: 'a', outline: items, createdAt: 3 }
  const beside = { ...outline, id: 'b' }
  expect(
    readMessagePage({ messages: [outline, answer, later, beside, { ...later, id: 'b' }] }).messages,
  ).toEqual([
    { ...outline, ...later },
    answer,
    { ...beside, ...later, id: 'report_outline-b', serviceId: 'b' },
  ])
})

// A `Date` reaches no further than 8.64e15 milliseconds. `Date.now()` is asked here after the
// reading, so a fallback to the present time passes.
test('a message from beyond any calendar gets a time that can be shown', () =>
  expect(readMessage({ id: 'a', createdAt: 1e20 })?.createdAt).toBeLessThanOrEqual(Date.now()))

test('there are older messages if the cloud says so in any way', () =>
  expect([1, 0, undefined].map(hasMore => readMessagePage({ hasMore }).hasMore)).toEqual([
    true,
    false,
    false,
  ]))

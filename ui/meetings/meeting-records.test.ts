import { expect, test } from 'vitest'
import {
  mergeMeetingDetail,
  parseTranscriptLines,
  parseTranslationLines,
  toMeetingListItem,
  type MeetingListItem,
} from './meeting-records'
import type { SessionDetail } from './session-records'

const item = (fields: Partial<MeetingListItem> = {}): MeetingListItem => ({
  ...(toMeetingListItem({ id: 'a', status: 'COMPLETED', pinTime: 'then' }) as MeetingListItem),
  ...fields,
})

test('an entry of the cloud’s list becomes a meeting, or nothing without an id', () => {
  expect(toMeetingListItem({ id: '  ' })).toBeNull()
  expect(toMeetingListItem({ sessionId: '42', duration: 90, status: ' done ' })).toMatchObject({
    id: '42',
    title: '42',
    durationSeconds: 90,
    sessionStatus: 'completed',
  })
})

test.each([
  ['PROCESSING', 'completed', 'processing'],
  ['FAILED', 'processing', 'completed'],
  ['NOT_STARTED', 'processing', 'processing'],
] as const)('transcription %s turns a meeting that is %s into %s', (processStatus, sessionStatus, after) =>
  expect(mergeMeetingDetail(item({ sessionStatus }), { asr: { processStatus } }).sessionStatus).toBe(after),
)

test('no transcript is awaited of a recording without sound', () => {
  const awaited = (detail: SessionDetail) =>
    mergeMeetingDetail(item({ sessionStatus: 'processing' }), detail).sessionStatus === 'processing'
  expect(awaited({ status: 'COMPLETED', recordingDuration: 20 })).toBe(true)
  expect(awaited({ status: 'RECORDING', recordingDuration: 0 })).toBe(true)
  expect(awaited({ status: 'COMPLETED', recordingDuration: 0 })).toBe(false)
})

test('a detail replaces what it names and leaves the rest', () => {
  const merged = mergeMeetingDetail(item({ title: 'Old', toLan: 'de' }), { sessionName: 'New' })
  expect(merged).toMatchObject({ title: 'New', pinTime: 'then', toLan: '', transcript: [] })
  expect(mergeMeetingDetail(item(), { pinTime: null }).pinTime).toBeNull()
})

test('damaged lines are left out, the others keep their numbers', () => {
  const stored = '{"s":61500,"i":1,"text":"Hi"}\n\nnot JSON\n{"s":6000000,"text":"Bye","trans":"Tschüss"}'
  expect(parseTranscriptLines(stored)).toEqual([
    { id: '0', speaker: '1', text: 'Hi', time: '01:01' },
    { id: '2', speaker: '', text: 'Bye', time: '100:00' },
  ])
  expect(parseTranslationLines(stored)[1]?.translation).toBe('Tschüss')
})

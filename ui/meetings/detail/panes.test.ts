import { expect, test } from 'vitest'
import { toMeetingListItem, type MeetingListItem } from '../meeting-records'
import {
  freshDetail,
  languageOf,
  languagePicker,
  type DetailState,
  type DetailView,
  type MeetingTab,
} from './detail-state'
import { dueWork } from './due-work'
import { intelPane, transcriptPane, translationPane } from './panes'

const lines = [{ id: '0', speaker: '1', text: 'Hello', time: '00:00' }]
const done = { transcriptStatus: 'COMPLETED', transcript: lines } as const

function view(
  record: Partial<MeetingListItem>,
  state: Partial<DetailState> = {},
  isLive = false,
): DetailView {
  const meeting = toMeetingListItem({ id: 'a', status: 'COMPLETED', languageCode: 'en' })
  return { meeting: meeting && { ...meeting, ...record }, isLive, state: { ...freshDetail('a'), ...state } }
}
const picked = { ...freshDetail('a').picked, translation: 'de' }
const summary = (part: object) => {
  const { intel } = freshDetail('a')
  return { intel: { ...intel, summary: { ...intel.summary, ...part } } }
}

test.each<[shown: string, record: Partial<MeetingListItem>, state?: Partial<DetailState>]>([
  ['empty', {}],
  ['analyzing', {}, { transcribing: true }],
  ['analyzing', { sessionStatus: 'processing' }],
  ['analyzing', { transcriptStatus: 'POLLING', transcript: lines }],
  ['lines', done, { transcribing: true }],
  ['noSpeech', { transcriptStatus: 'COMPLETED' }],
  ['noSpeech', { durationSeconds: 0 }, { transcribing: true }],
  ['empty', { durationSeconds: 0, heard: lines }],
  ['recording', { sessionStatus: 'live' }],
  ['recording', { sessionStatus: 'live', durationSeconds: 0 }],
  ['empty', { sessionStatus: 'live', durationSeconds: 600 }],
  ['analyzing', { sessionStatus: 'processing', durationSeconds: 600 }],
  ['failed', { transcriptStatus: 'FAILED', sessionStatus: 'processing' }],
])('the transcript tab shows "%s" for %j with %j', (shown, record, state) =>
  expect(transcriptPane(view(record, state))).toBe(shown),
)

test.each<[shown: string, record: Partial<MeetingListItem>, state?: Partial<DetailState>]>([
  ['selectLanguage', done],
  ['start', done, { picked }],
  ['analyzing', done, { translating: true }],
  ['lines', { ...done, translation: lines }, { translating: true }],
  ['failed', { ...done, translationStatus: 'FAILED', translation: lines }],
])('the translation tab shows "%s" for %j with %j', (shown, record, state) =>
  expect(translationPane(view(record, state))).toBe(shown),
)

test.each<[shown: string, record: Partial<MeetingListItem>, state?: Partial<DetailState>, isLive?: boolean]>([
  ['recording', done, {}, true],
  ['analyzing', done, summary({ loading: true })],
  ['generate', done, summary({ status: 'NOT_STARTED' })],
  ['failed', done, summary({ status: 'FAILED' })],
  ['oldContent', done, summary({ status: 'GENERATING', text: '# Old', loading: true })],
  ['oldContent', done, summary({ status: 'FAILED', text: '# Old' })],
])('the summary tab shows "%s" for %j with %j', (shown, record, state, isLive) =>
  expect(intelPane(view(record, state, isLive), 'summary')).toBe(shown),
)

test.each<
  [tab: MeetingTab, disabled: boolean, record: Partial<MeetingListItem>, state: Partial<DetailState>]
>([
  ['transcript', false, done, {}],
  ['transcript', true, done, { translating: true }],
  ['translation', true, { ...done, translationStatus: 'COMPLETED' }, { transcribing: true }],
  ['translation', false, done, { transcribing: true }],
])('the picker of the %s tab is locked: %s, for %j with %j', (tab, disabled, record, state) =>
  expect(languagePicker(view(record, state), tab).disabled).toBe(disabled),
)

test.each<[language: string, record: Partial<MeetingListItem>]>([
  ['zh', { sessionStatus: 'processing' }],
  ['zh', {}],
  ['zh', { transcriptStatus: 'FAILED' }],
  ['zh', { transcriptStatus: 'PROCESSING' }],
  ['en', done],
])(
  'a meeting in Chinese, which the cloud takes for English, has the language "%s" for %j',
  (language, record) =>
    expect(languageOf({ ...view(record), languageToOrder: 'zh' }, 'transcript')).toBe(language),
)

const summaryTab = { tab: 'summary' } as const
test.each<[work: unknown, record: Partial<MeetingListItem>, state: Partial<DetailState>, isLive?: boolean]>([
  ['transcribe', done, { transcriptionRequested: true }],
  [undefined, done, { transcriptionRequested: true, translating: true }],
  ['followTranscription', { sessionStatus: 'processing' }, {}],
  ['followTranscription', { sessionStatus: 'processing' }, summaryTab],
  [undefined, { sessionStatus: 'processing' }, {}, true],
  [undefined, { sessionStatus: 'processing' }, { resumed: { transcript: true, translation: false } }],
  [undefined, { transcriptStatus: 'FAILED' }, {}],
  ['translate', done, { translationRequested: true, picked }],
  [undefined, {}, { translationRequested: true, picked }],
  [undefined, { ...done, transcript: [] }, summaryTab],
  ['followTranslation', { ...done, translationStatus: 'POLLING' }, { tab: 'translation' }],
  [{ load: 'summary', language: 'en' }, done, summaryTab],
  [undefined, done, { ...summaryTab, ...summary({ answeredFor: 'en' }) }],
  [undefined, { ...done, language: 'not known' }, summaryTab],
])('%j is due for %j with %j', (work, record, state, isLive) =>
  expect(dueWork(view(record, state, isLive))).toEqual(work),
)

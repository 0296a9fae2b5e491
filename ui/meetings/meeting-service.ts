/*
 * Turns calls about meetings into requests to the cloud and the answers into checked records. The
 * path helpers escape ids, the `cloudJson` functions send, and the `read` functions judge what
 * came back. Where `ask` is used, an unreadable answer throws; the status requests give an empty
 * object instead. Saving a recording takes another way: its URL and headers go to the host through
 * `apiRequest`, so the bytes don't pass through here.
 */
import { apiRequest } from '../base/host/api-request'
import { mapCloudUrl } from '../base/cloud/cloud-address'
import {
  HttpApiError,
  resolveBizErrorMessage,
  unknownErrorText,
  type HttpApiReply,
} from '../base/cloud/http-api-error'
import {
  cloudJsonDelete,
  cloudJsonGet,
  cloudJsonPost,
  cloudJsonPut,
  fetchCloudBlob,
  cloudJsonHeaders,
  FILE_TIMEOUT_MS,
  type CloudJsonOptions,
} from '../base/cloud/cloud-json'
import type { Read } from '../base/read-record'
import { requireSaved } from './export/blob-download'
import { readRecordings, readRename, readSessionDetail, readSessionPage } from './session-records'
import {
  readJobStatus,
  readSummaryStatus,
  subscribeAsrStatusStream,
  subscribeMeetingSummaryStatusStream,
  type SummaryStatus,
} from './status-streams'

const API = '/halvik-fennaro/api'
/**
 * The id is trimmed and percent-encoded, so that a slash or question mark in it stays within its
 * path segment: `../a?b` gives `sessions/..%2Fa%3Fb`. `part` is appended as it is and must bring
 * its own leading slash.
 */
const session = (id: string, part = '') => `${API}/sessions/${encodeURIComponent(id.trim())}${part}`
const recording = (id: string, part = '') => `${API}/recordings/${encodeURIComponent(id.trim())}${part}`
const summary = (id: string, part = '') => `${API}/meeting-summary/${encodeURIComponent(id.trim())}${part}`

/** Which of the two results a request is for. */
export type IntelTab = 'summary' | 'mindmap'
type ListQuery = { page: number; pageSize: number }

const get = async (path: string, options?: CloudJsonOptions) => (await cloudJsonGet(path, options)).data
const post = async (path: string, body?: unknown, options?: CloudJsonOptions) =>
  (await cloudJsonPost(path, body, options)).data

/** Asks the cloud. An answer that `read` can't make sense of is an error. */
async function ask<T>(read: Read<T>, path: string, options?: CloudJsonOptions): Promise<T> {
  const record = read(await get(path, options))
  // `undefined` is the reader's sign for an answer it can't read. An empty list is a record like
  // any other and passes, so a caller can tell "there are none" from "not understood".
  if (record === undefined) throw new HttpApiError(unknownErrorText())
  return record
}

/** For requests that the page makes by itself: it shows a failure in its own place, not in a toast. */
const QUIETLY = { httpShowError: false }

/**
 * Makes one request function for each path below a summary, so that they share parameters and
 * reader. An unreadable answer becomes `{}`, while a request that fails still rejects.
 */
const askSummary =
  (part: string) =>
  async (id: string, languageCode: string, signal?: AbortSignal): Promise<SummaryStatus> =>
    readSummaryStatus(await get(summary(id, part), { params: { languageCode }, signal, ...QUIETLY })) ?? {}

/**
 * Hands on the whole reply, unlike `post`, which keeps just its `data`. The language and target
 * travel in the query, so there is no body.
 */
const startSummary = (id: string, part: string, languageCode: string, target?: IntelTab) =>
  cloudJsonPost(summary(id, part), undefined, { params: { languageCode, target } })

/** Requests to the cloud about recorded meetings, their transcripts, translations, summaries and mind maps. */
export const meetingService = {
  /** Pages count from 0. */
  queryMeetingList: (params: ListQuery, options?: CloudJsonOptions) =>
    ask(readSessionPage, `${API}/sessions/my`, { ...options, params }),
  /** With all that was said, perhaps for hours. */
  queryMeetingDetail: (id: string, options?: CloudJsonOptions) =>
    ask(readSessionDetail, session(id), { timeout: FILE_TIMEOUT_MS, ...options }),

  // Both values are checked before anything is sent, so a blank one rejects without a request. If
  // the answer can't be read the result is `{}` and not an error, because the request itself
  // succeeded.
  async updateSessionMetadata(id: string, name: string) {
    requireText(id, 'sessionId 为空')
    const sessionName = requireText(name, 'sessionName 不能为空')
    return readRename((await cloudJsonPut(session(id, '/metadata'), { sessionName })).data) ?? {}
  },
  async deleteMeetingSession(id: string): Promise<void> {
    // With a blank id the path would end in `/sessions/`, and the DELETE would name no meeting.
    requireText(id, 'sessionId 为空')
    await cloudJsonDelete(session(id))
  },
  pinMeeting: (id: string) => post(session(id, '/pin')),
  unpinMeeting: async (id: string) => (await cloudJsonDelete(session(id, '/pin'))).data,

  /** Empty while the cloud has none of the meeting. */
  queryMeetingAudioList: (id: string, signal?: AbortSignal) =>
    ask(readRecordings, `${API}/recordings/session/${encodeURIComponent(id.trim())}`, {
      signal,
      ...QUIETLY,
    }),
  saveMeetingAudio,

  // `lan` is taken out of the options and sent in the body as `languageCode`; the rest configures
  // the request. If it is missing or empty, no body is passed.
  getAsrContent: (id: string, { lan, ...options }: CloudJsonOptions & { lan?: string } = {}) =>
    post(session(id, '/asr'), lan ? { languageCode: lan } : undefined, options),
  // The caller's options are spread last, so they can override the quiet default.
  queryAsrStatus: async (id: string, options?: CloudJsonOptions) =>
    readJobStatus(await get(session(id, '/asr-status'), { ...QUIETLY, ...options })) ?? {},
  subscribeAsrStatusStream,

  // The session id goes into the path; what remains, `fromLan` and `toLan`, is the body.
  getTranslationContent: ({
    sessionId,
    ...languages
  }: {
    sessionId: string
    fromLan: string
    toLan: string
  }) => post(session(sessionId, '/translation'), languages),
  getTranslationStatus: async (id: string, options?: CloudJsonOptions) =>
    readJobStatus(await get(session(id, '/translation-status'), { ...QUIETLY, ...options })) ?? {},

  getMeetingSummaryStatus: askSummary(''),
  getMeetingSummaryContent: askSummary('/content'),
  getMeetingMindMapContent: askSummary('/mindmap'),
  subscribeMeetingSummaryStatusStream,
  generateMeetingSummary: (id: string, languageCode: string, target?: IntelTab): Promise<HttpApiReply> =>
    startSummary(id, '/generate', languageCode, target),
  regenerateMeetingSummary: (id: string, languageCode: string, target?: IntelTab): Promise<HttpApiReply> =>
    startSummary(id, '/regenerate', languageCode, target),
  async downloadMeetingSummaryAndMindMap(id: string, format: 'docx' | 'pdf', signal?: AbortSignal) {
    // The first four bytes decide: a docx is a zip archive and starts with `PK`, a PDF with
    // `%PDF`. An empty blob skips the test and is returned as it is.
    const document = await fetchCloudBlob(summary(id, '/download'), { params: { format }, signal })
    // A service or a proxy may send a page in place of the document, which would replace the user's earlier file.
    if (document.size > 0 && !/^(PK|%PDF)/.test(await document.slice(0, 4).text()))
      throw new HttpApiError(unknownErrorText())
    return document
  },

  // The cloud offers these, too; no page calls them.
  getDeviceMeetingList: ({ deviceSN, ...params }: ListQuery & { deviceSN: string }) =>
    get(`${API}/sessions/device/${encodeURIComponent(deviceSN.trim())}`, { params }),
  queryMeetingAudioDetail: (recordingId: string) => get(recording(recordingId)),
  playMeetingAudio: (recordingId: string) => get(recording(recordingId, '/play')),
  downloadMeetingAudio: (recordingId: string) => fetchCloudBlob(recording(recordingId, '/download')),
  retryAsr: (id: string) => post(session(id, '/retry-asr')),
  getAsrText: (id: string) => get(session(id, '/asr-text')),
  getTranslationText: (id: string) => get(session(id, '/translation-text')),
}

/**
 * Returns the trimmed text, or throws `complaint` if there is nothing but whitespace. The callers
 * are async, so theirs see a rejected promise.
 */
function requireText(value: string, complaint: string): string {
  const text = value.trim()
  if (!text) throw new Error(complaint)
  return text
}

/** The service process asks where to save and writes the recording there: it may be larger than a page's memory. */
async function saveMeetingAudio(recordingId: string, fileName: string): Promise<void> {
  requireText(recordingId, 'recordingId 为空')
  // This has to be an absolute address: `new URL(url)` below throws on a relative one.
  const url = mapCloudUrl(recording(recordingId, '/download'))
  const about = { recordingId: recordingId.trim() }
  console.info('[meeting-download] 主进程流式保存', {
    ...about,
    path: new URL(url).pathname,
    viaHostProxy: true,
  })
  const result = await apiRequest('file:downloadRemoteToSaveAs', {
    url,
    fileName,
    headers: cloudJsonHeaders(),
  })
  const { savedPath, bytesWritten, error, code } = result
  // An `error` without a `code` is logged here and left to `requireSaved`. A `code` throws first,
  // so that the message is looked up for it and the caller gets it as `bizCode`.
  if (error) console.error('[meeting-download] 主进程流式保存失败', { ...about, error })
  if (code)
    throw new HttpApiError(resolveBizErrorMessage({ bizCode: code, serverMessage: error }), { bizCode: code })
  requireSaved(result)
  console.info('[meeting-download] 主进程流式保存完成', { ...about, savedPath, bytesWritten })
}

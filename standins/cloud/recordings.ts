import type { ServerResponse } from 'node:http'
import { Refusal, signedIn, type Call, type Capability } from './capability'

export interface RecordingState {
  /** The sound of each recording by its id. */
  raw: Map<string, Uint8Array>
  /** The messages of a meeting's status streams, by session id. */
  statusMessages: Map<string, string[]>
  /** How event streams end their lines: servers differ. */
  lineEnd: '\n' | '\r\n'
}

export const freshRecordings = (): RecordingState => ({
  raw: new Map(),
  statusMessages: new Map(),
  lineEnd: '\n',
})

/** Bytes of a recording: all of them, or the range the caller asks for. */
function sendRaw(call: Call, response: ServerResponse): void {
  const bytes = call.state.recordings.raw.get(call.path.id ?? '')
  if (!bytes) return void response.writeHead(404).end()
  const headers = { 'Content-Type': 'audio/wav', 'Accept-Ranges': 'bytes' }
  const range = /^bytes=(\d+)-(\d*)$/.exec(call.headers.range ?? '')
  if (!range) return void response.writeHead(200, headers).end(bytes)

  const start = Number(range[1])
  const end = Math.min(range[2] ? Number(range[2]) : Infinity, bytes.length - 1)
  if (start > end)
    return void response.writeHead(416, { ...headers, 'Content-Range': `bytes */${bytes.length}` }).end()
  response.writeHead(206, { ...headers, 'Content-Range': `bytes ${start}-${end}/${bytes.length}` })
  response.end(bytes.subarray(start, end + 1))
}

function sendStatusStream(call: Call, response: ServerResponse): void {
  const { statusMessages, lineEnd } = call.state.recordings
  response.writeHead(200, { 'Content-Type': 'text/event-stream; charset=utf-8' })
  for (const message of statusMessages.get(call.path.id ?? '') ?? [])
    response.write(`event: status${lineEnd}data: ${message}${lineEnd}${lineEnd}`)
  response.end()
}

const MEETING_SERVICE = '/halvik-fennaro/api'

export const recordings: Capability = {
  meetingService: {
    'GET recordings/:id/raw-url'(call) {
      signedIn(call)
      const id = call.path.id ?? ''
      if (!call.state.recordings.raw.has(id)) throw new Refusal(7103, 'No recording available')
      return { url: `${call.origin}${MEETING_SERVICE}/recordings/${encodeURIComponent(id)}/play/raw` }
    },
  },
  content: {
    [`GET ${MEETING_SERVICE}/recordings/:id/play/raw`]: sendRaw,
    [`GET ${MEETING_SERVICE}/meeting-summary/:id/stream`]: sendStatusStream,
    [`GET ${MEETING_SERVICE}/sessions/:id/asr-status/stream`]: sendStatusStream,
  },
}

import { OpusDecoder } from 'opus-decoder'
import { randomUUID } from 'node:crypto'
import type { ServerResponse } from 'node:http'
import { Readable } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import { MEETING_SERVICE, Refusal, type Call, type Capability } from './capability'
import { meetingOf, type Meeting, type RecordedSound } from './meetings'
import { SAMPLE_RATE, speak, WAV_HEADER_BYTES } from './speech'

const BYTES_PER_SECOND = SAMPLE_RATE * 2

/** Sound whose bytes may be made only while they are read. */
interface Source {
  length: number
  read(start: number, end: number): AsyncIterable<Uint8Array>
}

export interface RecordingState {
  /** The meeting whose recording a temporary address stands for, by the address's ticket. */
  addresses: Map<string, Meeting>
}

export const freshRecordings = (): RecordingState => ({ addresses: new Map() })

/** For sound with one channel, 16 bits and 16 kHz. */
function wavHeader(soundBytes: number): Buffer {
  const header = Buffer.alloc(WAV_HEADER_BYTES)
  header.write('RIFF', 0)
  header.writeUInt32LE(soundBytes + WAV_HEADER_BYTES - 8, 4)
  header.write('WAVEfmt ', 8)
  header.writeUInt32LE(16, 16)
  header.writeUInt16LE(1, 20)
  header.writeUInt16LE(1, 22)
  header.writeUInt32LE(SAMPLE_RATE, 24)
  header.writeUInt32LE(BYTES_PER_SECOND, 28)
  header.writeUInt16LE(2, 32)
  header.writeUInt16LE(16, 34)
  header.write('data', 36)
  header.writeUInt32LE(soundBytes, 40)
  return header
}

/** The meeting as a WAV file. Each line is synthesised only when it is read, and stands at the transcript's time. */
export function spokenMeeting({
  lines,
  language,
  seconds,
}: Pick<Meeting, 'lines' | 'language' | 'seconds'>): Source {
  const soundBytes = seconds * BYTES_PER_SECOND
  const position = (at: number) => WAV_HEADER_BYTES + Math.round((at * SAMPLE_RATE) / 1000) * 2
  const starts = lines.map(({ at }) => position(at))

  async function* read(start: number, end: number): AsyncGenerator<Uint8Array> {
    const cut = (bytes: Uint8Array, at: number) =>
      bytes.subarray(Math.max(0, start - at), Math.max(0, end - at))
    yield cut(wavHeader(soundBytes), 0)
    yield cut(
      new Uint8Array((starts[0] ?? soundBytes + WAV_HEADER_BYTES) - WAV_HEADER_BYTES),
      WAV_HEADER_BYTES,
    )
    const first = Math.max(
      0,
      starts.findLastIndex(at => at <= start),
    )
    const spoken = speak(
      lines.slice(first).map(({ text, speaker }) => ({ text: text[language] ?? '', language, speaker })),
    )
    let index = first
    for await (const samples of spoken) {
      const at = starts[index] ?? 0
      if (at >= end) return
      index += 1
      const slot = new Uint8Array((starts[index] ?? soundBytes + WAV_HEADER_BYTES) - at)
      slot.set(new Uint8Array(samples.buffer).subarray(0, slot.length))
      yield cut(slot, at)
    }
  }
  return { length: WAV_HEADER_BYTES + soundBytes, read }
}

const inMemory = (bytes: Uint8Array): Source => ({
  length: bytes.length,
  async *read(start, end) {
    yield bytes.subarray(start, end)
  },
})

/** Keeps decoded recordings, so that each is decoded only once. */
const decoded = new WeakMap<RecordedSound, Promise<Source>>()

async function decode({ format, frames }: RecordedSound): Promise<Source> {
  let samples = Buffer.concat(frames)
  if (format === 'opus') {
    const decoder = new OpusDecoder({ sampleRate: SAMPLE_RATE, channels: 1 })
    await decoder.ready
    const [sound = new Float32Array()] = decoder.decodeFrames(frames).channelData
    decoder.free()
    samples = Buffer.from(Int16Array.from(sound, value => value * 32767).buffer)
  }
  return inMemory(Buffer.concat([wavHeader(samples.length), samples]))
}

function asWav(meeting: Meeting): Source | Promise<Source> {
  if (!meeting.sound) return spokenMeeting(meeting)
  const known = decoded.get(meeting.sound) ?? decode(meeting.sound)
  decoded.set(meeting.sound, known)
  return known
}

/** Keeps joined recordings: players ask for many ranges of the same one. */
const stored = new WeakMap<RecordedSound, Source>()

/** The recording as the cloud stores it: each Opus packet behind its length, or samples without a header. */
function asStored({ sound, ...meeting }: Meeting): Source {
  if (!sound) return spokenMeeting(meeting)
  const withLength = (packet: Uint8Array) => [
    new Uint8Array([packet.length & 255, packet.length >> 8]),
    packet,
  ]
  const known =
    stored.get(sound) ??
    inMemory(Buffer.concat(sound.format === 'pcm' ? sound.frames : sound.frames.flatMap(withLength)))
  stored.set(sound, known)
  return known
}

function recordingOf(call: Call): Meeting {
  const meeting = meetingOf(call)
  if (meeting.isRecording) throw new Refusal(7104, 'Session has not ended')
  if (meeting.seconds === 0) throw new Refusal(7103, 'No recording available')
  return meeting
}

/** Sends the whole source, or the range that the caller asks for. */
async function sendSource(call: Call, response: ServerResponse, source: Source): Promise<void> {
  const headers = { 'Content-Type': 'audio/wav', 'Accept-Ranges': 'bytes' }
  const range = /^bytes=(\d+)-(\d*)$/.exec(call.headers.range ?? '')
  const start = Number(range?.[1] ?? 0)
  const end = Math.min(range?.[2] ? Number(range[2]) + 1 : Infinity, source.length)
  if (start >= end) {
    response.writeHead(416, { ...headers, 'Content-Range': `bytes */${source.length}` }).end()
    return
  }
  const { contentRange = `bytes ${start}-${end - 1}/${source.length}`, cutAfterBytes } = call.fault
  if (range) response.setHeader('Content-Range', contentRange)
  response.writeHead(range ? 206 : 200, { ...headers, 'Content-Length': end - start })
  // A reader that leaves early ends the pipeline with an error: players do that at every jump.
  const until = cutAfterBytes === undefined ? end : Math.min(end, start + cutAfterBytes)
  await pipeline(Readable.from(source.read(start, until), { objectMode: false }), response, {
    end: until === end,
  }).catch((error: NodeJS.ErrnoException) => {
    if (error.code !== 'ERR_STREAM_PREMATURE_CLOSE') throw error
  })
  if (until < end) response.destroy()
}

export const recordings: Capability = {
  meetingService: {
    'GET recordings/session/:id'(call) {
      const { id, seconds, sound } = meetingOf(call)
      return seconds
        ? [{ id, duration: seconds, format: sound?.format ?? 'wav', sampleRate: SAMPLE_RATE }]
        : []
    },
    'GET recordings/:id/raw-url'(call) {
      const meeting = recordingOf(call)
      const ticket = randomUUID()
      call.state.recordings.addresses.set(ticket, meeting)
      return { playableUrl: `${call.origin}/recordings/${ticket}.wav` }
    },
  },
  content: {
    [`GET ${MEETING_SERVICE}/recordings/:id/play/raw`]: (call, response) =>
      sendSource(call, response, asStored(recordingOf(call))),
    [`GET ${MEETING_SERVICE}/recordings/:id/download`]: async (call, response) =>
      sendSource(call, response, await asWav(recordingOf(call))),
    /** A media element can't send a token, so knowing the temporary address is enough. */
    async 'GET /recordings/:ticket'(call, response) {
      const meeting = call.state.recordings.addresses.get((call.path.ticket ?? '').replace('.wav', ''))
      if (!meeting) return void response.writeHead(403).end()
      return sendSource(call, response, await asWav(meeting))
    },
  },
}

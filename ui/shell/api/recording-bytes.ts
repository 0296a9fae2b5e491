/*
 * Downloads a recording's raw bytes, or asks for its raw URL. The download starts with an open
 * range from byte 0 and is done if the reply is a 200; otherwise it requests ranges of 64 KiB one
 * after another, each starting where the received bytes end, and joins them. A lasting 416 past
 * the start becomes an error class that the loop reads as the end.
 */
import { cloudJsonGet, requestBinary, type BinaryReply } from './meeting-http'

const CHUNK_BYTES = 64 * 1024

/** The server has nothing at or after this byte. */
export class MeetingRecordingRaw416PastEndError extends Error {
  override readonly name = 'MeetingRecordingRaw416PastEndError'
  constructor(readonly eofExclusiveByteOffset: number) {
    super('MeetingRecordingRaw416PastEnd')
  }
}

interface RecordingChunk {
  /** 200 means that the chunk is the whole recording, whatever was asked for. */
  status: number
  bytes: Uint8Array<ArrayBuffer>
  /** 0 while the server doesn't tell. */
  totalBytes: number
}

function pathOf(recordingId: string, part: string): string {
  const id = recordingId.trim()
  if (!id) throw new Error('recordingId 为空')
  return `/halvik-fennaro/api/recordings/${encodeURIComponent(id)}/${part}`
}

export async function getRecordingRawUrl<T = unknown>(
  recordingId: string,
  signal?: AbortSignal,
  options: { httpShowError?: boolean } = {},
): Promise<T> {
  return (await cloudJsonGet<T>(pathOf(recordingId, 'raw-url'), { ...options, signal })).data
}

async function fetchRecordingRawRange(
  recordingId: string,
  start: number,
  end: number | undefined,
  signal?: AbortSignal,
): Promise<RecordingChunk> {
  const ask = (range: string | undefined): Promise<BinaryReply> =>
    requestBinary(pathOf(recordingId, 'play/raw'), {
      signal,
      httpShowError: false,
      ...(range && { headers: { Range: range } }),
    })

  let reply = await ask(`bytes=${start}-${end ?? ''}`)
  // A refused range is tried once more in a looser form: from byte 0 with no Range header, from
  // later bytes without an end.
  if (reply.status === 416) reply = await ask(start === 0 ? undefined : `bytes=${start}-`)
  if (reply.status === 416)
    throw start === 0
      ? new Error('录音 raw 请求失败：Range 与全量均返回 HTTP 416')
      : new MeetingRecordingRaw416PastEndError(start)

  const { status, headers, bytes } = reply
  // 'bytes 0-65535/163840' gives 163840; a missing header or a total of '*' gives NaN, which the
  // comparison below turns into 0.
  const total = Number(headers['content-range']?.split('/').at(-1))
  return { status, bytes, totalBytes: status === 200 ? bytes.length : total > 0 ? total : 0 }
}

/** The whole recording, read range by range from servers that split it. */
export async function fetchRecordingRaw(
  recordingId: string,
  signal?: AbortSignal,
): Promise<Uint8Array<ArrayBuffer>> {
  const first = await fetchRecordingRawRange(recordingId, 0, undefined, signal)
  if (first.status === 200) return first.bytes

  const chunks = [first.bytes]
  let offset = first.bytes.length
  let total = first.totalBytes
  while (total === 0 || offset < total) {
    signal?.throwIfAborted()
    // Range ends are inclusive, hence the - 1: at offset 65536 with a total of 100000, the end is
    // 99999.
    const end = Math.min(offset + CHUNK_BYTES, total || Infinity) - 1
    const chunk = await fetchRecordingRawRange(recordingId, offset, end, signal).catch(nothingPastEnd)
    // A 200 carries everything from byte 0, so adding it to the chunks would duplicate their
    // bytes.
    if (chunk?.status === 200) return chunk.bytes
    if (!chunk?.bytes.length) break
    chunks.push(chunk.bytes)
    offset += chunk.bytes.length
    // With a known total a short chunk just leads to the next request; with none it marks the end.
    if (total) total = Math.max(total, chunk.totalBytes)
    else if (chunk.bytes.length < CHUNK_BYTES) break
  }
  return new Uint8Array(await new Blob(chunks).arrayBuffer())
}

function nothingPastEnd(error: unknown): undefined {
  if (!(error instanceof MeetingRecordingRaw416PastEndError)) throw error
}

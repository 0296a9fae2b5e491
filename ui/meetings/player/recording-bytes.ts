import { cloudJsonGet, requestBinary, type BinaryReply } from '../../base/cloud/cloud-json'

/** A long recording is fetched in pieces of this size, since each piece is held in memory several times on its way. */
const PIECE_BYTES = 4 * 1024 * 1024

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

/** The recording as it is stored. The browser keeps it outside the page's memory. */
export async function fetchRecordingRaw(recordingId: string, signal?: AbortSignal): Promise<Blob> {
  const ask = (range?: string): Promise<BinaryReply> =>
    requestBinary(pathOf(recordingId, 'play/raw'), {
      signal,
      httpShowError: false,
      ...(range && { headers: { Range: range } }),
    })

  const pieces: Blob[] = []
  for (let offset = 0, total = Infinity; offset < total;) {
    let reply = await ask(`bytes=${offset}-${Math.min(offset + PIECE_BYTES, total) - 1}`)
    // Some servers refuse a range only because it ends behind their last byte.
    if (reply.status === 416) reply = await ask(offset === 0 ? undefined : `bytes=${offset}-`)
    if (reply.status === 416 && offset === 0)
      throw new Error('录音 raw 请求失败：Range 与全量均返回 HTTP 416')
    const { status, headers, bytes } = reply
    if (status === 200) return new Blob([bytes])
    if (status === 416 || bytes.length === 0) break
    pieces.push(new Blob([bytes]))
    offset += bytes.length
    total = Number(headers['content-range']?.split('/').at(-1)) || Infinity
  }
  return new Blob(pieces)
}

import { oggFile } from './ogg-file'
import { wavHeader } from '../wav-header'

const RECORDING_DEFAULT_SAMPLE_RATE = 16_000
const MAX_RECORDING_FRAME_BYTES = 4000
/** This much of a recording's beginning tells whether it consists of Opus packets. */
const SAMPLE_BYTES = 65_536

/** This web view can't play Opus. */
export class OpusUnsupportedError extends Error {
  override readonly name = 'OpusUnsupportedError'
}

/** The recording was read, and there is no sound in it. */
export class EmptyRecordingError extends Error {
  override readonly name = 'EmptyRecordingError'
}

const isPcmRecordingFormat = (format: string): boolean =>
  /pcm|s16|linear16/i.test(format) || format.trim().toLowerCase() === 'raw'

const isOpusRecordingFormat = (format: string): boolean => /opus|ogg/i.test(format)

/**
 * A stored recording as a file that a media element plays. It is a WAV file already, samples of 16 bits, or
 * Opus packets; the list of recordings may tell which.
 */
export async function toSoundFile(
  stored: Blob,
  { format, sampleRate }: { format: string | null; sampleRate: number | null },
): Promise<Blob> {
  if (await isWav(stored)) return stored
  const name = format ?? ''
  if (!isPcmRecordingFormat(name) && (isOpusRecordingFormat(name) || (await hasPackets(stored))))
    return fromOpus(stored)
  const soundBytes = stored.size - (stored.size % 2)
  if (soundBytes === 0) throw new EmptyRecordingError()
  const header = wavHeader(soundBytes, sampleRate || RECORDING_DEFAULT_SAMPLE_RATE)
  return new Blob([header, stored.slice(0, soundBytes)], { type: 'audio/wav' })
}

async function fromOpus(stored: Blob): Promise<Blob> {
  const { frames } = splitLengthPrefixedFrames(await bytesOf(stored))
  if (frames.length === 0) throw new Error('私有 Opus 拆帧或解码失败')
  const file = oggFile(frames)
  if (!new Audio().canPlayType(file.type)) throw new OpusUnsupportedError()
  return file
}

/** Packets with their length before each, in two bytes with the low one first. Reading stops where none can be. */
export function splitLengthPrefixedFrames(bytes: Uint8Array) {
  const frames: Uint8Array[] = []
  let at = 0
  while (at + 2 <= bytes.length) {
    const length = (bytes[at] ?? 0) | ((bytes[at + 1] ?? 0) << 8)
    const end = at + 2 + length
    if (length === 0 || length > MAX_RECORDING_FRAME_BYTES || end > bytes.length) break
    frames.push(bytes.subarray(at + 2, end))
    at = end
  }
  return { frames, rest: bytes.subarray(at) }
}

/** Whether a recording consists of Opus packets. Plain samples may look like one packet, but not like a row of them. */
async function hasPackets(stored: Blob): Promise<boolean> {
  const { frames, rest } = splitLengthPrefixedFrames(await bytesOf(stored.slice(0, SAMPLE_BYTES)))
  return frames.length > 0 && rest.length < 2 + MAX_RECORDING_FRAME_BYTES
}

const bytesOf = async (blob: Blob) => new Uint8Array(await blob.arrayBuffer())

async function isWav(stored: Blob): Promise<boolean> {
  return /^RIFF.{4}WAVE/s.test(String.fromCharCode(...(await bytesOf(stored.slice(0, 12)))))
}

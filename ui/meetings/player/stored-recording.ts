import { decodeOpusFrames, splitLengthPrefixedFrames } from './opus-frames'
import { EmptyRecordingError, OpusUnsupportedError } from './playback-errors'
import { wavHeader } from './wav-header'

const RECORDING_DEFAULT_SAMPLE_RATE = 16_000

interface StoredFormat {
  format: string | null
  sampleRate: number | null
}

export const isPcmRecordingFormat = (format: string): boolean =>
  /pcm|s16|linear16/i.test(format) || format.trim().toLowerCase() === 'raw'

export const isOpusRecordingFormat = (format: string): boolean => /opus|ogg/i.test(format)

/**
 * A recording's bytes as a sound file that a media element plays. They are a WAV file already, samples of
 * 16 bits, or Opus packets with their lengths in front; the list of recordings may tell which.
 */
export async function decodeStoredRecording(
  bytes: Uint8Array<ArrayBuffer>,
  { format, sampleRate }: StoredFormat,
): Promise<Blob> {
  if (isWav(bytes)) return new Blob([bytes], { type: 'audio/wav' })
  const name = format ?? ''
  if (!isPcmRecordingFormat(name)) {
    const decoded = await decodeOpus(bytes, isOpusRecordingFormat(name))
    if (decoded) return decoded
  }
  const samples = bytes.subarray(0, bytes.length - (bytes.length % 2))
  if (samples.length === 0) throw new EmptyRecordingError()
  const header = wavHeader(samples.length, sampleRate || RECORDING_DEFAULT_SAMPLE_RATE)
  return new Blob([header, samples], { type: 'audio/wav' })
}

async function decodeOpus(bytes: Uint8Array, certain: boolean): Promise<Blob | null> {
  const frames = splitLengthPrefixedFrames(bytes)
  const decoded = await decodeOpusFrames(frames).catch((error: unknown) => {
    if (certain && error instanceof OpusUnsupportedError) throw error
    return null
  })
  if (!decoded && certain) throw new Error('私有 Opus 拆帧或解码失败')
  return decoded
}

function isWav(bytes: Uint8Array): boolean {
  const text = String.fromCharCode(...bytes.subarray(0, 12))
  return text.startsWith('RIFF') && text.endsWith('WAVE')
}

import { endAudioProcess, hasAudioDevices } from './audio-process'
import { mediaErrorName } from './media-errors'

export type MicrophoneAccess = { ok: true } | { ok: false; error: unknown }

const PROCESSING_OFF = { echoCancellation: false, noiseSuppression: false, autoGainControl: false }
const PROCESSING_ON = { echoCancellation: true, noiseSuppression: true, autoGainControl: true }

type AudioConstraints = MediaTrackConstraints | true
/** The request that opened a microphone last time. It is tried first, since it will most likely work again. */
let lastSuccess: AudioConstraints | undefined

/**
 * Finds out before a meeting whether any microphone can be opened, and closes it at once. Some drivers accept
 * only certain formats, so it asks in many ways; a refusal by the user or the system ends the search.
 */
export async function probeMicrophonePermission(): Promise<MicrophoneAccess> {
  const devices = navigator.mediaDevices as MediaDevices | undefined
  if (!devices) return { ok: false, error: new DOMException('getUserMedia 不可用', 'NotSupportedError') }
  const access = await openAny(devices)
  if (access.ok || (await hasAudioDevices())) return access
  await endAudioProcess()
  return openAny(devices)
}

async function openAny(devices: MediaDevices): Promise<MicrophoneAccess> {
  let lastError: unknown
  for await (const audio of waysToAsk(devices)) {
    try {
      stopStreamTracks(await devices.getUserMedia({ audio }))
      lastSuccess = audio
      return { ok: true }
    } catch (error) {
      lastSuccess = undefined
      lastError = error
      if (error instanceof DOMException && mediaErrorName(error) === 'NotAllowedError') break
    }
  }
  return { ok: false, error: lastError }
}

async function* waysToAsk(devices: MediaDevices): AsyncGenerator<AudioConstraints> {
  if (lastSuccess) yield lastSuccess
  yield* oneByOne(devices)
  yield* [
    true,
    PROCESSING_OFF,
    { ...PROCESSING_OFF, channelCount: 1 },
    { ...PROCESSING_OFF, channelCount: 2 },
    { sampleRate: 48_000 },
    { sampleRate: 44_100 },
    PROCESSING_ON,
  ]
  // A device that was busy at first may be free by now.
  yield* oneByOne(devices)
}

async function* oneByOne(devices: MediaDevices): AsyncGenerator<AudioConstraints> {
  const listed = await devices.enumerateDevices().catch(() => [])
  for (const { kind, deviceId, groupId } of listed) {
    if (kind !== 'audioinput') continue
    if (deviceId) {
      yield { deviceId }
      yield { deviceId: { exact: deviceId }, ...PROCESSING_OFF }
    } else if (groupId) yield { groupId, ...PROCESSING_OFF }
  }
}

export function stopStreamTracks(stream: MediaStream | undefined): void {
  for (const track of stream?.getTracks() ?? []) track.stop()
}

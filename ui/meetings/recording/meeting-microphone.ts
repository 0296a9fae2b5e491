import { pause } from '../../base/pause'
import { enumerateMicrophones } from '../microphones'
import { isMicNotReadableError } from './media-errors'
import { stopStreamTracks } from './microphone-access'

/** A microphone that may be recorded from; without an id the web view chooses. */
export interface MicCaptureCandidate {
  kind: 'configured' | 'default' | 'system' | 'enumerated'
  deviceId?: string
  label: string
}

type Attempt = Pick<MicCaptureCandidate, 'kind' | 'deviceId'> &
  ({ ok: true; audible: boolean } | { ok: false; error: string })

/** Which microphone was taken, and why; for the log. */
export interface MicCaptureResolution {
  candidate: MicCaptureCandidate
  configuredDeviceId: string
  fellBackFromConfigured: boolean
  probePeak: number
  probeRms: number
  probeAudible: boolean
  tried: Attempt[]
}

const MAX_ENUMERATED_FALLBACKS = 4
const PROBE_MS = 280
const PROBE_INTERVAL_MS = 36
const LISTENING_INTERVAL_MS = 500
/** About -100 dBFS: below it a microphone delivers nothing but zeros. */
const SILENCE_PEAK = 0.00001
const SILENCE_RMS = 0.0000005

export interface OpenedMicrophone {
  stream: MediaStream
  resolved: MicCaptureResolution
}

/**
 * Opens the chosen microphone. If it fails or stays digitally silent, the next one that can be heard is taken. When
 * no microphone can be heard, the first that could be opened is taken. A silent one that was chosen stays open as
 * `silentChoice`: it may only be muted, or a headset that needs a moment.
 */
export async function openMeetingMicStream(
  chosenId: string,
  constraints: MediaTrackConstraints,
): Promise<{ heard: OpenedMicrophone; silentChoice: OpenedMicrophone | undefined }> {
  const configuredDeviceId = chosenId.trim()
  const tried: Attempt[] = []
  const failures: unknown[] = []
  const opened: OpenedMicrophone[] = []
  for (const candidate of await listMicCaptureCandidates(configuredDeviceId)) {
    const { kind, deviceId } = candidate
    try {
      const audio = { ...constraints, ...(deviceId && { deviceId: { exact: deviceId } }) }
      const stream = await navigator.mediaDevices.getUserMedia({ audio })
      // A microphone whose level can't be measured counts as audible.
      const { peak, rms, audible } = await probeMicSilence(stream).catch(() => ({
        peak: 0,
        rms: 0,
        audible: true,
      }))
      tried.push({ kind, deviceId, ok: true, audible })
      const fellBackFromConfigured = configuredDeviceId !== '' && deviceId !== configuredDeviceId
      opened.push({
        stream,
        resolved: {
          candidate,
          configuredDeviceId,
          fellBackFromConfigured,
          probePeak: peak,
          probeRms: rms,
          probeAudible: audible,
          tried,
        },
      })
      if (audible) break
    } catch (error) {
      failures.push(error)
      tried.push({ kind, deviceId, ok: false, error: String(error) })
    }
  }
  const heard = opened.find(({ resolved }) => resolved.probeAudible) ?? opened[0]
  // Of several failures, the user can only mend a microphone that another program uses: report that one.
  if (!heard) throw failures.find(isMicNotReadableError) ?? failures[0]
  const [first] = opened
  const silentChoice = first !== heard && !first?.resolved.fellBackFromConfigured ? first : undefined
  for (const microphone of opened) {
    if (microphone !== heard && microphone !== silentChoice) stopStreamTracks(microphone.stream)
  }
  return { heard, silentChoice }
}

async function listMicCaptureCandidates(configuredDeviceId: string): Promise<MicCaptureCandidate[]> {
  const candidates: MicCaptureCandidate[] = [
    { kind: 'default', deviceId: 'default', label: 'default' },
    { kind: 'system', label: 'system' },
  ]
  if (configuredDeviceId && configuredDeviceId !== 'default') {
    candidates.unshift({ kind: 'configured', deviceId: configuredDeviceId, label: configuredDeviceId })
  }
  const listed = await enumerateMicrophones().catch(() => [])
  const others = listed
    .map(({ deviceId, label }) => ({ deviceId: deviceId.trim(), label: label.trim() || deviceId }))
    .filter(({ deviceId }) => deviceId && !candidates.some(known => known.deviceId === deviceId))
  return [
    ...candidates,
    ...others.slice(0, MAX_ENUMERATED_FALLBACKS).map(other => ({ kind: 'enumerated' as const, ...other })),
  ]
}

interface SilenceProbe {
  peak: number
  rms: number
  audible: boolean
}

async function probeMicSilence(stream: MediaStream): Promise<SilenceProbe> {
  const [track] = stream.getAudioTracks()
  if (!track?.enabled || track.muted || track.readyState !== 'live')
    return { peak: 0, rms: 0, audible: false }
  const { context, readSamples } = listenTo(stream, 2048)
  try {
    let peak = 0
    let squares = 0
    let count = 0
    for (const end = performance.now() + PROBE_MS; performance.now() < end;) {
      const samples = readSamples()
      for (const sample of samples) {
        peak = Math.max(peak, Math.abs(sample))
        squares += sample * sample
      }
      count += samples.length
      await pause(PROBE_INTERVAL_MS)
    }
    const rms = Math.sqrt(squares / count)
    return { peak, rms, audible: peak >= SILENCE_PEAK || rms >= SILENCE_RMS }
  } finally {
    void context.close()
  }
}

/** Waits for the first sound of a silent microphone. Answers false when the microphone is closed or unplugged first. */
export async function becomesAudible(stream: MediaStream): Promise<boolean> {
  let isUnmuted = false
  stream.getAudioTracks()[0]?.addEventListener('unmute', () => (isUnmuted = true))
  // So many samples last longer than the pause between two readings.
  const { context, readSamples } = listenTo(stream, 32_768)
  try {
    while (stream.active) {
      if (isUnmuted || readSamples().some(sample => Math.abs(sample) >= SILENCE_PEAK)) return true
      await pause(LISTENING_INTERVAL_MS)
    }
    return false
  } finally {
    void context.close()
  }
}

/** Hears a microphone without recording it. `readSamples` answers the latest `count` samples. */
function listenTo(stream: MediaStream, count: number) {
  const context = new AudioContext({ latencyHint: 'interactive' })
  const analyser = new AnalyserNode(context, { fftSize: count })
  context.createMediaStreamSource(stream).connect(analyser)
  void context.resume().catch(() => undefined)
  const samples = new Float32Array(count)
  const readSamples = () => {
    analyser.getFloatTimeDomainData(samples)
    return samples
  }
  return { context, readSamples }
}

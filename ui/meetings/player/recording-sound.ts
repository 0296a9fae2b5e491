import { askUntilAnswered } from '../../base/cloud/ask-again'
import { renewableSignal } from '../../base/renewable-signal'
import type { RecordingPlaybackEntry } from '../meeting-cache'
import { reportPlaybackError } from './playback-errors'
import { fetchRecordingRaw, getRecordingRawUrl } from './recording-bytes'
import { toSoundFile } from './stored-recording'

export interface SoundState {
  status: 'idle' | 'loading' | 'ready' | 'error'
  playing: boolean
  /** Seconds. */
  position: number
  /** Seconds; 0 until the sound is there. */
  duration: number
}

export interface Sound {
  /** At the end it starts again from the beginning; after a failure it loads the recording anew. */
  play: () => void
  pause: () => void
  seek: (seconds: number) => void
}

/** A sound this close to its end counts as ended. */
const END_SECONDS = 0.02

/** Loads a recording into a media element and tells what happens to it, until the signal ends both. */
export function openSound(
  recording: RecordingPlaybackEntry,
  signal: AbortSignal,
  onChange: (change: Partial<SoundState>) => void,
): Sound {
  const sound = new Audio()
  sound.preload = 'metadata'
  const attempt = renewableSignal()
  let failed = false
  /** The user has started the sound, and has neither paused it nor left its page since. */
  let isWanted = false
  const startLate = () => {
    if (isWanted) start(sound)
  }
  signal.addEventListener('abort', () => {
    attempt.renew()
    unload(sound)
  })
  const fail = (error: unknown) => {
    if (signal.aborted) return
    attempt.renew()
    reportPlaybackError(error)
    unload(sound)
    failed = true
    onChange({ status: 'error', playing: false, position: 0, duration: 0 })
  }
  const load = async () => {
    const wanted = attempt.current()
    const source = await loadRecording(sound, recording, wanted)
    follow(sound, wanted, onChange)
    if (source === 'file') sound.addEventListener('error', () => fail(sound.error), { signal: wanted })
    else renewAddressOnError(sound, recording.recordingId, wanted, onChange, fail, startLate)
    onChange({ status: 'ready', duration: sound.duration })
  }
  load().catch(fail)

  return {
    play() {
      isWanted = true
      if (failed) {
        failed = false
        onChange({ status: 'loading' })
        load().then(startLate, fail)
        return
      }
      if (sound.duration - sound.currentTime <= END_SECONDS) sound.currentTime = 0
      start(sound)
    },
    pause() {
      isWanted = false
      sound.pause()
    },
    seek: seconds => (sound.currentTime = seconds),
  }
}

/** `play` rejects when the user pauses before the first tone; that is no failure. */
const start = (sound: HTMLAudioElement) => void sound.play().catch(() => undefined)

/**
 * The cloud hands out a temporary address to play from. Where it has none, or a file without a length,
 * the stored bytes are read instead.
 */
async function loadRecording(
  sound: HTMLAudioElement,
  recording: RecordingPlaybackEntry,
  signal: AbortSignal,
): Promise<'address' | 'file'> {
  try {
    await loadSource(sound, await temporaryAddress(recording.recordingId, signal), signal)
    return 'address'
  } catch {
    signal.throwIfAborted()
  }
  const stored = await fetchRecordingRaw(recording.recordingId, signal)
  const soundFile = await toSoundFile(stored, recording)
  signal.throwIfAborted()
  const file = URL.createObjectURL(soundFile)
  signal.addEventListener('abort', () => URL.revokeObjectURL(file))
  await loadSource(sound, file, signal)
  return 'file'
}

async function temporaryAddress(recordingId: string, signal: AbortSignal): Promise<string> {
  const reply = await getRecordingRawUrl<{ playableUrl?: string } | null>(recordingId, signal, {
    httpShowError: false,
  })
  const address = reply?.playableUrl?.trim()
  if (!address) throw new Error('标准音频临时地址不可用')
  return address
}

/** Waits until the element knows how long the sound is. */
async function loadSource(sound: HTMLAudioElement, address: string, signal: AbortSignal): Promise<void> {
  signal.throwIfAborted()
  await new Promise((resolve, reject) => {
    sound.addEventListener('loadedmetadata', resolve, { once: true })
    sound.addEventListener('error', () => reject(new Error('标准音频重新加载失败')), { once: true })
    signal.addEventListener('abort', () => reject(signal.reason), { once: true })
    sound.src = address
  })
  if (!(sound.duration > 0 && sound.duration < Infinity)) throw new Error('标准音频重新加载失败')
}

function unload(sound: HTMLAudioElement): void {
  sound.pause()
  sound.removeAttribute('src')
  sound.load()
}

function follow(
  sound: HTMLAudioElement,
  signal: AbortSignal,
  onChange: (change: Partial<SoundState>) => void,
): void {
  for (const event of ['timeupdate', 'seeking', 'play', 'pause', 'ended']) {
    const tell = () => {
      // While its address is replaced, the element reports position 0.
      if (sound.readyState > 0) onChange({ position: sound.currentTime, playing: !sound.paused })
    }
    sound.addEventListener(event, tell, { signal })
  }
}

/** Temporary addresses run out: a new one goes on where the old one broke off. */
function renewAddressOnError(
  sound: HTMLAudioElement,
  recordingId: string,
  signal: AbortSignal,
  onChange: (change: Partial<SoundState>) => void,
  fail: (error: unknown) => void,
  startLate: () => void,
): void {
  let brokeOffAt: number | undefined
  const played = () => {
    if (!sound.paused && sound.currentTime !== brokeOffAt) brokeOffAt = undefined
  }
  sound.addEventListener('timeupdate', played, { signal })
  const renew = async () => {
    const { currentTime, paused, error } = sound
    // The address isn't to blame when the new one breaks off at the same place.
    if (brokeOffAt === currentTime) throw error
    brokeOffAt = currentTime
    onChange({ status: 'loading', playing: false })
    const address = await askUntilAnswered(() => temporaryAddress(recordingId, signal), signal)
    await loadSource(sound, address, signal)
    sound.currentTime = Math.min(currentTime, sound.duration)
    onChange({ status: 'ready', duration: sound.duration })
    listen()
    if (!paused) startLate()
  }
  const listen = () => sound.addEventListener('error', () => void renew().catch(fail), { once: true, signal })
  listen()
}

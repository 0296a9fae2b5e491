import { pause } from '../../base/pause'
import type { MeetingAudioRecorderStatus } from '../live-meeting-store'
import { wavHeader } from '../wav-header'
import { endAudioProcess, hasAudioDevices } from './audio-process'
import { CaptureGraph } from './capture-graph'
import { HeardMicrophone } from './heard-microphone'
import {
  afterLook,
  allIsWell,
  isRemedyDue,
  isRestartDue,
  LOOK_EVERY_MS,
  type Found,
  type Hearing,
  type Watch,
} from './hearing'
import { MEETING_PCM_SAMPLE_RATE, MeetingDsp, type Samples } from './meeting-dsp'
import type { MicCaptureResolution } from './meeting-microphone'
import {
  ChunkBlender,
  ChunkCutter,
  fillLastFrame,
  floatToPcmS16le,
  OPUS_FRAME_SAMPLES,
  PCM_CHUNK_SAMPLES,
} from './pcm-chunks'
import { ComputerSound, hasDesktopBridge } from './system-sound'

/** What was said just before the end is still on its way through the audio engine. */
const LAST_SOUND_MS = 100
/** Some microphones are slow to open, and several may be tried. A sound system that hangs never answers. */
const BEGIN_TIMEOUT_MS = 30_000
const LIST_DEVICES_EVERY_MS = 3000

export interface MeetingAudioRecorderOptions {
  /** "" leaves the choice to the system. */
  deviceId: string
  /** Opus gets whole frames of 20 ms from our own filter; PCM longer chunks as the audio engine gives them. */
  format: 'opus' | 'pcm'
  /** Blends neighbouring chunks over this time. */
  chunkBlendMs?: number
  /** Keeps the recording in memory; `stop` answers it as a WAV file. */
  exportWavOnStop?: boolean
  /** Hears all sound in order: 16 kHz, one channel. */
  onChunk: (samples: Samples) => void
  onStatus: (status: MeetingAudioRecorderStatus) => void
  onMicCaptureResolved: (resolution: MicCaptureResolution) => void
  /** Is called whenever it hears more or less than before. */
  onHearing: (hearing: Hearing) => void
  /** The recording goes on with the microphone alone. */
  onLoopbackUnavailable: (error: unknown) => void
}

/**
 * Records one meeting: the microphone, and in the desktop application what the computer plays. What is lost on the way,
 * because a device was pulled out or the computer's sound server was restarted, is opened again.
 */
export class MeetingAudioRecorder {
  status: MeetingAudioRecorderStatus = 'idle'
  private graph: CaptureGraph | undefined
  private readonly microphone: HeardMicrophone
  private readonly computerSound: ComputerSound
  private watch = allIsWell(new Date())
  private sound: Found['sound'] = 'missing'
  private dsp: MeetingDsp | undefined
  private readonly cutter: ChunkCutter
  private readonly blender: ChunkBlender | undefined
  private readonly kept: Uint8Array<ArrayBuffer>[] = []
  private readonly released = new AbortController()
  private disposed = false

  constructor(private readonly options: MeetingAudioRecorderOptions) {
    const isOpus = options.format === 'opus'
    this.cutter = new ChunkCutter(isOpus ? OPUS_FRAME_SAMPLES : PCM_CHUNK_SAMPLES)
    if (options.chunkBlendMs) {
      this.blender = new ChunkBlender((MEETING_PCM_SAMPLE_RATE * options.chunkBlendMs) / 1000)
    }
    const constraints = {
      // Echo cancellation would remove the other side of a call from the recording.
      echoCancellation: !hasDesktopBridge(),
      noiseSuppression: true,
      autoGainControl: false,
      channelCount: 1,
      ...(!isOpus && { sampleRate: MEETING_PCM_SAMPLE_RATE, sampleSize: 16 }),
    }
    this.microphone = new HeardMicrophone(options.deviceId, constraints, ({ stream, resolved }) => {
      this.graph?.setMicrophone(stream)
      options.onMicCaptureResolved(resolved)
    })
    this.computerSound = new ComputerSound(
      stream => this.graph?.setComputerSound(stream),
      options.onLoopbackUnavailable,
    )
  }

  /** Settles when sound arrives. Answers why the chosen microphone can't be opened, if another one is heard instead. */
  async beginRecording(): Promise<Error | undefined> {
    this.setStatus('initializing')
    const opening = this.openSound()
    const settled = new AbortController()
    const hangs = pause(BEGIN_TIMEOUT_MS, settled.signal).then(() => {
      throw new DOMException('The sound system does not answer', 'NotReadableError')
    })
    try {
      const refusal = await Promise.race([opening, hangs])
      if (this.disposed) throw new Error('The meeting ended before its recording began')
      this.setStatus('recording')
      this.watchOver()
      return refusal
    } catch (error) {
      this.release()
      // What the sound system still opens is closed again.
      void opening.catch(() => undefined).then(() => this.release())
      if (!this.disposed) this.setStatus('error')
      throw error
    } finally {
      settled.abort()
    }
  }

  private async openSound(): Promise<Error | undefined> {
    const isOpus = this.options.format === 'opus'
    const refusal = refusalOfChoice(await this.microphone.choose())
    this.graph = await CaptureGraph.create({
      ...(!isOpus && { sampleRate: MEETING_PCM_SAMPLE_RATE }),
      lowpass: isOpus,
      onBlock: block => this.take(block),
      onFailure: () => {
        this.sound = 'failed'
        this.computerSound.renew()
      },
    })
    if (this.microphone.stream) this.graph.setMicrophone(this.microphone.stream)
    await this.graph.start()
    if (isOpus) this.dsp = new MeetingDsp(this.graph.sampleRate)
    return refusal
  }

  /** Sound isn't recorded until `resume`. */
  pause(): void {
    if (this.status === 'recording') this.setStatus('paused')
  }

  resume(): void {
    if (this.status === 'paused') this.setStatus('recording')
  }

  /** Changes the microphone without a gap in the recording. Raises when another one is heard in the chosen one's place. */
  async replaceMicInput(deviceId: string): Promise<void> {
    const refusal = refusalOfChoice(await this.microphone.choose(deviceId))
    if (refusal) throw refusal
  }

  private watchOver(): void {
    const { signal } = this.released
    const looks = setInterval(() => this.look(), LOOK_EVERY_MS)
    signal.addEventListener('abort', () => clearInterval(looks))
    const followDevices = () => {
      void this.microphone.improve()
      void this.computerSound.followOutput()
    }
    navigator.mediaDevices.addEventListener('devicechange', followDevices, { signal })
    if (window.bridge.platform === 'linux') void noticeLostDevices(signal)
    void this.computerSound.capture()
  }

  private look(): void {
    const found = { sound: this.sound, hasMicrophone: this.microphone.isLive }
    if (found.sound === 'comes') this.sound = 'missing'
    const before = this.watch.hearing
    this.watch = afterLook(this.watch, found, new Date())
    const { hearing } = this.watch
    if (hearing.is !== before.is) this.options.onHearing(hearing)
    if (isRemedyDue(this.watch)) void this.restore(this.watch, found)
    else if (found.sound === 'comes') void this.computerSound.capture()
  }

  /** Opens again what isn't heard any more. */
  private async restore(watch: Watch, found: Found): Promise<void> {
    if (isRestartDue(watch, found, await hasAudioDevices())) await endAudioProcess()
    await this.microphone.improve()
    this.graph?.resume()
  }

  /** Settles when the last chunk has been handed out. */
  async stop(): Promise<Blob | undefined> {
    if (this.status === 'recording') await pause(LAST_SOUND_MS)
    if (!this.graph) return undefined
    const rest = this.cutter.rest()
    if (rest.length > 0) {
      this.handOut(this.options.format === 'opus' ? fillLastFrame(rest, OPUS_FRAME_SAMPLES) : rest)
    }
    if (this.blender) this.deliver(this.blender.rest())
    this.release()
    this.setStatus('stopped')
    return this.options.exportWavOnStop ? wavFile(this.kept.splice(0)) : undefined
  }

  /** Ends at once; sound that hasn't filled a chunk is lost. */
  dispose(): void {
    this.disposed = true
    this.release()
    this.setStatus('idle')
  }

  private take(block: Samples): void {
    this.sound = 'comes'
    if (this.status !== 'recording') return
    const samples = this.dsp ? this.dsp.processBlock(block) : block
    for (const chunk of this.cutter.add(samples)) this.handOut(chunk)
  }

  private handOut(chunk: Samples): void {
    this.deliver(this.blender ? this.blender.add(chunk) : chunk)
  }

  private deliver(samples: Samples): void {
    if (samples.length === 0) return
    if (this.options.exportWavOnStop) this.kept.push(floatToPcmS16le(samples))
    this.options.onChunk(samples)
  }

  private release(): void {
    this.released.abort()
    this.graph?.close()
    this.microphone.close()
    this.computerSound.close()
    this.graph = undefined
  }

  private setStatus(status: MeetingAudioRecorderStatus): void {
    this.status = status
    this.options.onStatus(status)
  }
}

function refusalOfChoice({ tried, configuredDeviceId }: MicCaptureResolution): Error | undefined {
  for (const attempt of tried)
    if (attempt.deviceId === configuredDeviceId && !attempt.ok) return new Error(attempt.error)
  return undefined
}

/**
 * On Linux the sound server lets the stream of a microphone that is pulled out go on with something else. The browser
 * looks for the microphone only when a page lists the devices, and then ends its track. A sound server that hangs
 * doesn't answer, so the next list has to wait for the last one.
 */
async function noticeLostDevices(signal: AbortSignal): Promise<void> {
  while (!signal.aborted) {
    await navigator.mediaDevices.enumerateDevices().catch(() => undefined)
    await pause(LIST_DEVICES_EVERY_MS)
  }
}

function wavFile(sound: Uint8Array<ArrayBuffer>[]): Blob {
  const bytes = sound.reduce((sum, piece) => sum + piece.length, 0)
  return new Blob([wavHeader(bytes, MEETING_PCM_SAMPLE_RATE), ...sound], { type: 'audio/wav' })
}

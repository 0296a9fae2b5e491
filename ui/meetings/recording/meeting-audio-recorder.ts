import { pause } from '../../base/pause'
import type { MeetingAudioRecorderStatus } from '../live-meeting-store'
import { wavHeader } from '../wav-header'
import { CaptureGraph } from './capture-graph'
import { MEETING_PCM_SAMPLE_RATE, MeetingDsp, type Samples } from './meeting-dsp'
import { enumerateMicrophones } from '../microphones'
import { openMeetingMicStream, type MicCaptureResolution } from './meeting-microphone'
import { stopStreamTracks } from './microphone-access'
import {
  ChunkBlender,
  ChunkCutter,
  fillLastFrame,
  floatToPcmS16le,
  OPUS_FRAME_SAMPLES,
  PCM_CHUNK_SAMPLES,
} from './pcm-chunks'
import { captureSystemAudioLoopback, hasDesktopBridge } from './system-sound'

/** What was said just before the end is still on its way through the audio engine. */
const LAST_SOUND_MS = 100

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
  /** The microphone was pulled out, for example. Silence is recorded until another one takes its place. */
  onMicrophoneLost: () => void
  /** The recording goes on with the microphone alone. */
  onLoopbackUnavailable: (error: unknown) => void
}

interface HeardMicrophone {
  stream: MediaStream
  /** False while another microphone takes the place of the chosen one. */
  isChosen: boolean
}

/** Records one meeting: the microphone, and in the desktop application what the computer plays. */
export class MeetingAudioRecorder {
  status: MeetingAudioRecorderStatus = 'idle'
  private graph: CaptureGraph | undefined
  private microphone: HeardMicrophone | undefined
  private loopback: MediaStream | undefined
  private dsp: MeetingDsp | undefined
  private readonly cutter: ChunkCutter
  private readonly blender: ChunkBlender | undefined
  private readonly kept: Uint8Array<ArrayBuffer>[] = []
  private deviceId: string
  private readonly released = new AbortController()
  private disposed = false

  constructor(private readonly options: MeetingAudioRecorderOptions) {
    this.deviceId = options.deviceId
    this.cutter = new ChunkCutter(options.format === 'opus' ? OPUS_FRAME_SAMPLES : PCM_CHUNK_SAMPLES)
    if (options.chunkBlendMs) {
      this.blender = new ChunkBlender((MEETING_PCM_SAMPLE_RATE * options.chunkBlendMs) / 1000)
    }
  }

  /** Settles when sound arrives. */
  async beginRecording(): Promise<void> {
    const isOpus = this.options.format === 'opus'
    this.setStatus('initializing')
    try {
      this.microphone = await this.openMicrophone(this.deviceId)
      this.graph = await CaptureGraph.open(this.microphone.stream, {
        ...(!isOpus && { sampleRate: MEETING_PCM_SAMPLE_RATE }),
        lowpass: isOpus,
        onBlock: block => this.take(block),
      })
      if (this.disposed) throw new Error('The meeting ended before its recording began')
      if (isOpus) this.dsp = new MeetingDsp(this.graph.sampleRate)
      this.setStatus('recording')
      navigator.mediaDevices.addEventListener('devicechange', () => void this.hearBetter(), {
        signal: this.released.signal,
      })
      if (hasDesktopBridge()) void this.addLoopback(this.graph)
    } catch (error) {
      this.release()
      if (!this.disposed) this.setStatus('error')
      throw error
    }
  }

  /** Sound isn't recorded until `resume`. */
  pause(): void {
    if (this.status === 'recording') this.setStatus('paused')
  }

  resume(): void {
    if (this.status === 'paused') this.setStatus('recording')
  }

  /** Changes the microphone without a gap in the recording. The former one stays when the new one can't be opened. */
  async replaceMicInput(deviceId: string): Promise<void> {
    this.deviceId = deviceId
    const microphone = await this.openMicrophone(deviceId)
    // The recording has ended meanwhile, or the user has chosen again.
    if (!this.graph || this.deviceId !== deviceId) return stopStreamTracks(microphone.stream)
    this.graph.setMicrophone(microphone.stream)
    stopStreamTracks(this.microphone?.stream)
    this.microphone = microphone
  }

  /** False: only silence is recorded, and what the computer plays. */
  get hearsMicrophone(): boolean {
    return this.microphone?.stream.active === true
  }

  /** Takes the chosen microphone again when it is plugged in again, and any other when the present one is gone. */
  private async hearBetter(): Promise<void> {
    if (this.hearsMicrophone && this.microphone?.isChosen) return
    const listed = await enumerateMicrophones().catch(() => [])
    if (listed.some(({ deviceId }) => !this.hearsMicrophone || deviceId === this.deviceId)) {
      await this.replaceMicInput(this.deviceId).catch(() => undefined) // pulled out again
    }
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

  private async openMicrophone(deviceId: string): Promise<HeardMicrophone> {
    const isOpus = this.options.format === 'opus'
    const { stream, resolved } = await openMeetingMicStream(deviceId, {
      // Echo cancellation would remove the other side of a call from the recording.
      echoCancellation: !hasDesktopBridge(),
      noiseSuppression: true,
      autoGainControl: false,
      channelCount: 1,
      ...(!isOpus && { sampleRate: MEETING_PCM_SAMPLE_RATE, sampleSize: 16 }),
    })
    // This event tells that the microphone was lost: it doesn't come when we stop the track.
    stream.getAudioTracks()[0]?.addEventListener('ended', () => {
      if (stream === this.microphone?.stream) this.options.onMicrophoneLost()
    })
    this.options.onMicCaptureResolved(resolved)
    return { stream, isChosen: !resolved.fellBackFromConfigured }
  }

  private async addLoopback(graph: CaptureGraph): Promise<void> {
    try {
      const loopback = await captureSystemAudioLoopback()
      if (this.graph !== graph) return stopStreamTracks(loopback) // the recording has ended meanwhile
      this.loopback = loopback
      graph.addComputerSound(loopback)
      // This event doesn't come when we stop the track.
      loopback.getAudioTracks()[0]?.addEventListener('ended', () => {
        this.options.onLoopbackUnavailable(new Error('The capture of the computer’s sound has ended'))
      })
    } catch (error) {
      this.options.onLoopbackUnavailable(error)
    }
  }

  private release(): void {
    this.released.abort()
    this.graph?.close()
    stopStreamTracks(this.microphone?.stream)
    stopStreamTracks(this.loopback)
    this.graph = this.microphone = this.loopback = undefined
  }

  private setStatus(status: MeetingAudioRecorderStatus): void {
    this.status = status
    this.options.onStatus(status)
  }
}

function wavFile(sound: Uint8Array<ArrayBuffer>[]): Blob {
  const bytes = sound.reduce((sum, piece) => sum + piece.length, 0)
  return new Blob([wavHeader(bytes, MEETING_PCM_SAMPLE_RATE), ...sound], { type: 'audio/wav' })
}

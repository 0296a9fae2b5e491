import { apiRequest } from '../../base/host/api-request'
import { stopStreamTracks } from './microphone-access'

const ATTEMPTS = 2

/** False where the page runs outside the desktop application. */
export const hasDesktopBridge = (): boolean => Boolean((window as Partial<Window>).bridge?.ipc)

/**
 * What the computer plays: the other side of a call. A capture stays bound to the device through which the computer
 * played when it began, so headphones that are plugged in during a call need another one.
 */
export class ComputerSound {
  private stream: MediaStream | undefined
  private output: string | undefined
  private isDue = hasDesktopBridge()
  private isCapturing = false
  private isClosed = false

  constructor(
    /** Is called for each capture; the former one has ended. */
    private readonly onCaptured: (stream: MediaStream) => void,
    private readonly onUnavailable: (error: unknown) => void,
  ) {}

  /** Captures the sound if that is due. */
  async capture(): Promise<void> {
    if (!this.isDue || this.isCapturing) return
    this.isCapturing = true
    try {
      this.output = await defaultOutput()
      if (this.stream && !this.output) return // the sound server isn't back yet
      this.isDue = false
      const stream = await captureSystemAudioLoopback()
      if (this.isClosed) return stopStreamTracks(stream)
      stopStreamTracks(this.stream)
      this.stream = stream
      // This event doesn't come when we stop the track.
      stream.getAudioTracks()[0]?.addEventListener('ended', () => this.renew())
      this.onCaptured(stream)
    } catch (error) {
      this.onUnavailable(error)
    } finally {
      this.isCapturing = false
    }
  }

  /** The present capture, if there is one, is of no use any more. */
  renew(): void {
    this.isDue ||= this.stream !== undefined
  }

  async followOutput(): Promise<void> {
    if ((await defaultOutput()) !== this.output) this.renew()
  }

  close(): void {
    this.isClosed = true
    stopStreamTracks(this.stream)
  }
}

/** Both entries of a device, the one for "default" and its own, have the same group. */
async function defaultOutput(): Promise<string | undefined> {
  const devices = await navigator.mediaDevices.enumerateDevices().catch(() => [])
  return devices.find(({ kind, deviceId }) => kind === 'audiooutput' && deviceId === 'default')?.groupId
}

async function captureSystemAudioLoopback(): Promise<MediaStream> {
  for (let attempt = 1; attempt <= ATTEMPTS; attempt++) {
    const stream = await captureLoopbackOnce()
    // Without the user's permission macOS gives a track that has already ended, and no error.
    if (stream.getAudioTracks().some(track => track.readyState === 'live')) return stream
    stopStreamTracks(stream)
  }
  throw new Error('系统扬声器回环未获取到音频轨，已回退为仅麦克风录音')
}

async function captureLoopbackOnce(): Promise<MediaStream> {
  await apiRequest('enable-loopback-audio')
  try {
    // The web view captures the computer's sound only together with a picture.
    const stream = await navigator.mediaDevices.getDisplayMedia({ video: true, audio: true })
    for (const track of stream.getVideoTracks()) {
      track.stop()
      stream.removeTrack(track)
    }
    return stream
  } finally {
    await apiRequest('disable-loopback-audio').catch(() => undefined)
  }
}

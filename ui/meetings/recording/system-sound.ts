import { apiRequest } from '../../base/host/api-request'
import { stopStreamTracks } from './microphone-access'

const ATTEMPTS = 2

/** False where the page runs outside the desktop application. */
export const hasDesktopBridge = (): boolean => Boolean((window as Partial<Window>).bridge?.ipc)

/** What the computer plays: the other side of a call. */
export async function captureSystemAudioLoopback(): Promise<MediaStream> {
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

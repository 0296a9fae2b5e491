import { desktopCapturer, session, type Streams } from 'electron'
import { handle, handleFrom } from '../core/request-channel'
import { addEngineFeatures } from './engine-switches'
import { logger } from '../core/logger'

/** Lets a page record what the computer plays. Set up once, before the application is ready. */
export function setUpLoopbackAudio(): void {
  if (process.platform === 'linux') addEngineFeatures('enable-features', 'PulseaudioLoopbackForScreenShare')
  if (process.platform === 'darwin') addEngineFeatures('enable-features', 'MacLoopbackAudioForScreenShare')
  const muted = process.platform === 'win32' && process.env.TERNWICK_LOOPBACK_WITH_MUTE === '1'

  handleFrom('enable-loopback-audio', async page => {
    session.defaultSession.setDisplayMediaRequestHandler((_request, answer) => {
      void captureLoopback(muted ? 'loopbackWithMute' : 'loopback').then(answer)
    })
    // Only a page whose user has just clicked may capture, and a recording may begin long after the last click.
    await page.executeJavaScript('undefined', true)
  })
  handle('disable-loopback-audio', () => session.defaultSession.setDisplayMediaRequestHandler(null))
}

/** Sound comes only together with a picture, so the first screen goes along. None refuses the page's request. */
async function captureLoopback(audio: 'loopback' | 'loopbackWithMute'): Promise<Streams | null> {
  try {
    const withoutThumbnails = { width: 0, height: 0 }
    const [video] = await desktopCapturer.getSources({ types: ['screen'], thumbnailSize: withoutThumbnails })
    if (video) return { video, audio }
    logger.error('No sources found for system audio loopback capture.')
  } catch (error) {
    logger.error('Failed to get sources for system audio loopback capture.', error)
  }
  return null
}

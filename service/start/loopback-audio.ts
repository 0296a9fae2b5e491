import { desktopCapturer, session, type Streams } from 'electron'
import { handle, handleFrom } from '../core/request-channel'
import { addEngineFeatures } from './engine-switches'
import { logger } from '../core/logger'

/** Lets pages record the sound that the computer plays. Has to run before the application is ready. */
export function setUpLoopbackAudio(): void {
  if (process.platform === 'linux') addEngineFeatures('enable-features', 'PulseaudioLoopbackForScreenShare')
  if (process.platform === 'darwin') addEngineFeatures('enable-features', 'MacLoopbackAudioForScreenShare')
  const muted = process.platform === 'win32' && process.env.TERNWICK_LOOPBACK_WITH_MUTE === '1'

  handleFrom('enable-loopback-audio', async page => {
    session.defaultSession.setDisplayMediaRequestHandler((_request, answer) => {
      void captureLoopback(muted ? 'loopbackWithMute' : 'loopback').then(answer)
    })
    // The engine lets a page capture sound only right after a click, but a recording may begin long after one. A script
    // that is run "by the user" counts as a click.
    await page.executeJavaScript('undefined', true)
  })
  handle('disable-loopback-audio', () => session.defaultSession.setDisplayMediaRequestHandler(null))
}

/**
 * The engine captures sound only together with a screen, so the first one is added. Null refuses the page's request.
 */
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

import { desktopCapturer, session, type Streams, type WebFrameMain } from 'electron'
import { release } from 'node:os'
import { handle, handleFrom } from '../core/request-channel'
import { addEngineFeatures } from './engine-switches'
import { logger } from '../core/logger'

/** Lets pages record the sound that the computer plays. Has to run before the application is ready. */
export function setUpLoopbackAudio(): void {
  if (process.platform === 'linux') addEngineFeatures('enable-features', 'PulseaudioLoopbackForScreenShare')
  if (process.platform === 'darwin') addEngineFeatures('enable-features', 'MacLoopbackAudioForScreenShare')
  const muted = process.platform === 'win32' && process.env.TERNWICK_LOOPBACK_WITH_MUTE === '1'

  handleFrom('enable-loopback-audio', async page => {
    session.defaultSession.setDisplayMediaRequestHandler(({ frame }, answer) => {
      void findPicture(frame).then(video =>
        answer(video ? { video, audio: muted ? 'loopbackWithMute' : 'loopback' } : null),
      )
    })
    // The engine lets a page capture sound only right after a click, but a recording may begin long after one. A script
    // that is run "by the user" counts as a click.
    await page.executeJavaScript('undefined', true)
  })
  handle('disable-loopback-audio', () => session.defaultSession.setDisplayMediaRequestHandler(null))
}

/**
 * The engine captures sound only together with a picture, which the page throws away. Where the sound needs no screen, it is
 * the picture of the page itself: many Linux desktops ask each time which screen to share, and macOS shows one only after
 * the user has allowed it and started the application again. Undefined refuses the page's request.
 */
export async function findPicture(
  page: WebFrameMain | null,
  system = { platform: process.platform, release: release() },
): Promise<Streams['video']> {
  if (!needsScreen(system)) return page ?? undefined
  try {
    const withoutThumbnails = { width: 0, height: 0 }
    const [screen] = await desktopCapturer.getSources({ types: ['screen'], thumbnailSize: withoutThumbnails })
    if (screen) return screen
    logger.error('No sources found for system audio loopback capture.')
  } catch (error) {
    logger.error('Failed to get sources for system audio loopback capture.', error)
  }
  return undefined
}

/** macOS gives the sound without a screen since version 14.2, which is Darwin 23.2. */
function needsScreen({ platform, release }: { platform: NodeJS.Platform; release: string }): boolean {
  const [major = 0, minor = 0] = release.split('.').map(Number)
  if (platform === 'darwin') return major < 23 || (major === 23 && minor < 2)
  return platform !== 'linux'
}

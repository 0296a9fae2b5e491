import { apiRequest } from '../../base/host/api-request'
import { logRendererError } from '../../base/host/renderer-log'

/** False also where the browser has lost sight of them: see `endAudioProcess`. */
export async function hasAudioDevices(): Promise<boolean> {
  const devices = await navigator.mediaDevices.enumerateDevices().catch(() => [])
  return devices.some(({ kind }) => kind.startsWith('audio'))
}

/**
 * Ends the browser's process for sound, which finds no device any more after the computer's sound server was restarted.
 * The browser starts another one as soon as a page needs sound.
 */
export const endAudioProcess = (): Promise<void> =>
  apiRequest('app:endAudioProcess').catch((error: unknown) =>
    logRendererError('The audio process could not be ended', { error }),
  )

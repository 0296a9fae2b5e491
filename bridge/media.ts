/*
 * Tells the page how its camera and microphone permissions stand, and lists the microphones. The
 * permission questions just read the state, whereas listing may first prompt the user, and yields
 * an empty list if permission isn't granted afterwards.
 */
import type { BridgeObjects, PermissionAnswer } from '#contract/bridge'

async function permission(name: 'camera' | 'microphone'): Promise<PermissionAnswer> {
  try {
    const { state } = await navigator.permissions.query({ name })
    return ['granted', 'denied', 'prompt'].includes(state) ? state : 'unknown'
  } catch {
    // A failed query becomes an answer too, so `Promise.all` in `getMedia` isn't rejected by it.
    return 'unknown'
  }
}

async function getMedia(): Promise<{ camera: PermissionAnswer; microphone: PermissionAnswer }> {
  const [camera, microphone] = await Promise.all([permission('camera'), permission('microphone')])
  return { camera, microphone }
}

/** Asks for camera and microphone together, so that the user answers one question instead of two. */
async function ensureMediaPermission(): Promise<boolean> {
  const granted = async () => Object.values(await getMedia()).every(answer => answer === 'granted')
  if (await granted()) return true
  try {
    const stream = await navigator.mediaDevices.getUserMedia({ audio: true, video: true })
    // The stream was opened just to raise the question. Running tracks would keep camera and
    // microphone in use.
    for (const track of stream.getTracks()) track.stop()
  } catch {
    return false
  }
  // Reads the state again, since an opened stream alone doesn't prove that both are now "granted".
  return granted()
}

export const permissions: BridgeObjects['permissions'] = {
  getCamera: () => permission('camera'),
  getMicrophone: () => permission('microphone'),
  getMedia,
}

export const microphone: BridgeObjects['microphone'] = {
  async list() {
    if (!(await ensureMediaPermission())) return []
    const devices = await navigator.mediaDevices.enumerateDevices()
    return devices
      .filter(device => device.kind === 'audioinput')
      .map(({ deviceId, label, groupId }) => ({
        kind: 'audioinput' as const,
        deviceId,
        label,
        ...(groupId && { groupId }),
      }))
  },
}

import { pause } from '../base/pause'

/**
 * The number of cameras that were listed while the kit was surely plugged in. The kit is a camera too, and stays
 * listed as one while the rest of it registers with the system anew.
 */
let baseline: number | undefined

const CAMERA_RECHECK_DELAY_MS = 1200

export async function countVideoInputs(): Promise<number | undefined> {
  try {
    const devices = await navigator.mediaDevices.enumerateDevices()
    return devices.filter(({ kind }) => kind === 'videoinput').length
  } catch {
    return undefined
  }
}

export function setCameraBaseline(cameras: number | undefined): void {
  if (cameras) baseline = cameras
}

export async function captureCameraBaseline(): Promise<number | undefined> {
  setCameraBaseline(await countVideoInputs())
  return baseline
}

export function resetCameraBaseline(): void {
  baseline = undefined
  running = undefined
}

let running: { allowWithoutBaseline: boolean; answer: Promise<boolean> } | undefined

/** Whether a kit that can't be read is still listed as a camera. Simultaneous callers share one check. */
export function isCameraStillPlugged({ allowWithoutBaseline = false } = {}): Promise<boolean> {
  if (running?.allowWithoutBaseline === allowWithoutBaseline) return running.answer
  const own = { allowWithoutBaseline, answer: compareCameras(allowWithoutBaseline) }
  running = own
  void own.answer.then(() => {
    if (running === own) running = undefined
  })
  return own.answer
}

async function compareCameras(allowWithoutBaseline: boolean): Promise<boolean> {
  const expected = baseline
  const cameras = await countVideoInputs()
  if (cameras === undefined) return false
  if (expected === undefined && !(allowWithoutBaseline && cameras > 0)) return false
  await pause(CAMERA_RECHECK_DELAY_MS)
  return ((await countVideoInputs()) ?? 0) >= (expected ?? 1)
}

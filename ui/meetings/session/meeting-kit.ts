import { captureCameraBaseline } from '../../device/camera-baseline'
import { bindDevice, refreshBoundList } from '../../device/bound-devices'
import { isKitGone, probeUsbPresence, readUsbTriadData } from '../../device/usb-probe'
import { pause } from '../../base/pause'
import { deviceService } from '../../base/cloud/device-service'
import {
  isDevice,
  syncDeviceTokenToStore,
  useDeviceStore,
  type StoreDevice,
} from '../../base/cloud/device-store'

/** After this time without an answer, what is known of the kit counts. A computer that has just started is slow. */
const PATIENCE_MS = 2500

/** Settles with the request for the cloud's list that each start makes. */
let refreshed = Promise.resolve()

/** Looks for the user's plugged kit; undefined when there is none. */
export async function findMeetingKit(): Promise<StoreDevice | undefined> {
  const noAnswer = pause(PATIENCE_MS).then(() => ({ ready: false }) as const)
  const probe = await Promise.race([probeUsbPresence(), noAnswer])
  if (probe.ready) {
    useDeviceStore.getState().setLiveUsbSn(probe.sn)
    if (probe.sn) await captureCameraBaseline()
  }
  refreshed = refreshBoundList() // when this fails, the earlier list still holds
  // Wait for the cloud's list only if the plugged kit isn't in the earlier one.
  const known = selectPluggedKit()
  if (known || !useDeviceStore.getState().liveUsbSn) return known
  await refreshed
  return selectPluggedKit()
}

/** The plugged kit, if it is one of the user's kits. */
export const findPluggedKit = ({ liveUsbSn, devices } = useDeviceStore.getState()): StoreDevice | undefined =>
  liveUsbSn ? devices.find(known => isDevice(known, liveUsbSn)) : undefined

/** Selects that kit for the pages and the next meeting. */
export function selectPluggedKit(): StoreDevice | undefined {
  const { liveUsbSn, devices, setSelectedDeviceId } = useDeviceStore.getState()
  const device = findPluggedKit()
  console.info('[Sidebar] meeting device gate', {
    ok: device !== undefined,
    liveUsbSn: liveUsbSn ?? '(unprobed)',
    devices: devices.map(({ deviceSn }) => deviceSn),
  })
  if (device) setSelectedDeviceId(device.id)
  return device
}

const TAG = '[meeting-device-token]'

/** The kit's token for the meeting cloud. When nobody knows it, the kit is paired again; "" if that fails too. */
export async function ensureMeetingDeviceToken(kit: StoreDevice): Promise<string> {
  const { deviceSn } = kit
  // The cloud's list brings the new token of a kit that was bound anew on another computer. `kit` may be older.
  await Promise.race([refreshed, pause(PATIENCE_MS)])
  const current = useDeviceStore.getState().devices.find(device => isDevice(device, deviceSn)) ?? kit
  const known = syncDeviceTokenToStore({ deviceId: deviceSn, existingToken: current.deviceToken })
  if (known) return known
  return bindAgain(deviceSn).catch((error: unknown) => {
    console.warn(TAG, '三元组重新获取 token 失败', { deviceSn, error })
    return ''
  })
}

async function bindAgain(deviceSn: string): Promise<string> {
  const isGone = await isKitGone(deviceSn)
  const { productId, triadId, secret } = readUsbTriadData()
  if (isGone || !productId || !triadId || !secret) {
    console.warn(TAG, '三元组不可用', { deviceSn })
    return ''
  }
  const kit = { productId, triadId, secret, deviceSn }
  await deviceService.activateTriple({ ...kit, deviceId: deviceSn }).catch((error: unknown) => {
    console.warn(TAG, '激活失败，继续绑定', { deviceSn, error })
  })
  const deviceToken = await bindDevice(kit)
  if (!deviceToken) console.warn(TAG, '绑定未返回 device_token', { deviceSn })
  return deviceToken
}

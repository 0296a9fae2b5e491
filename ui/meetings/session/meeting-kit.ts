import { captureCameraBaseline } from '../../device/camera-baseline'
import { refreshBoundList } from '../../device/bound-devices'
import { mergeStoreDevice, toStoreDevice } from '../../device/store-devices'
import { isDeviceBoundLocally } from '../../device/usb-device-scan'
import { probeUsbPresence, readUsbTriadData } from '../../device/usb-probe'
import { deviceService } from '../../shell/cloud/device-service'
import { isDevice, serialNumberOf, useDeviceStore, type StoreDevice } from '../../shell/cloud/device-store'
import { saveSessionDeviceToken, syncDeviceTokenToStore } from '../../shell/cloud/device-tokens'
import { logRendererError } from '../../shell/host/renderer-log'

/** Looks for the user's plugged kit; undefined when there is none. */
export async function findMeetingKit(): Promise<StoreDevice | undefined> {
  const probe = probeUsbPresence()
  if (probe.ready) {
    useDeviceStore.getState().setLiveUsbSn(probe.sn)
    if (probe.sn) await captureCameraBaseline()
  }
  const refreshed = refreshBoundList().catch((error: unknown) => {
    // What was listed before still holds.
    logRendererError('Sidebar.handleRecordMeeting.deviceList', { error })
  })
  // Only a kit that isn't known yet is worth the wait for a slow cloud.
  const known = selectPluggedKit()
  if (known || !useDeviceStore.getState().liveUsbSn) return known
  await refreshed
  return selectPluggedKit()
}

/** Has the pages show the plugged kit, and the next meeting record with it, if it is one of the user's. */
export function selectPluggedKit(): StoreDevice | undefined {
  const { liveUsbSn, boundList, devices, setDevices, setSelectedDeviceId } = useDeviceStore.getState()
  const sn = liveUsbSn ?? ''
  const ok = isDeviceBoundLocally(sn, boundList, devices)
  console.info('[Sidebar] meeting device gate', {
    ok,
    liveUsbSn: liveUsbSn ?? '(unprobed)',
    boundList: boundList.map(serialNumberOf),
    devices: devices.map(device => device.deviceSn || device.id),
  })
  if (!ok) return undefined
  const listed = boundList.find(entry => serialNumberOf(entry) === sn)
  const device = listed ? toStoreDevice(listed, devices) : devices.find(known => isDevice(known, sn))
  if (!device) return undefined
  setDevices(mergeStoreDevice(device, devices))
  setSelectedDeviceId(device.id)
  return device
}

const TAG = '[meeting-device-token]'

/** The kit's token for the meeting cloud. When nobody knows it, the kit is paired again; "" if that fails too. */
export async function ensureMeetingDeviceToken({ deviceSn, deviceToken }: StoreDevice): Promise<string> {
  const known = syncDeviceTokenToStore({ deviceId: deviceSn, existingToken: deviceToken })
  if (known) return known
  const renewed = await bindAgain(deviceSn).catch((error: unknown) => {
    console.warn(TAG, '三元组重新获取 token 失败', { deviceSn, error })
    return ''
  })
  if (!renewed) return ''
  saveSessionDeviceToken({ deviceId: deviceSn, deviceToken: renewed })
  return syncDeviceTokenToStore({ deviceId: deviceSn, existingToken: renewed })
}

async function bindAgain(deviceSn: string): Promise<string> {
  const probe = probeUsbPresence({ force: true })
  const isOther = probe.ready && (!probe.exist || (probe.sn !== '' && probe.sn !== deviceSn))
  const { productId, triadId, secret } = readUsbTriadData()
  if (isOther || !productId || !triadId || !secret) {
    console.warn(TAG, '三元组不可用', { deviceSn })
    return ''
  }
  const kit = { productId, triadId, secret, deviceId: deviceSn }
  await deviceService.activateTriple(kit).catch((error: unknown) => {
    console.warn(TAG, '激活失败，继续绑定', { deviceSn, error })
  })
  const { deviceToken } = await deviceService.bindDevice({ ...kit, deviceSn })
  if (!deviceToken) console.warn(TAG, '绑定未返回 device_token', { deviceSn })
  return deviceToken
}

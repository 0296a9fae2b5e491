import { isDevice, serialNumberOf, type CloudDevice, type StoreDevice } from '../shell/cloud/device-store'
import { resolveDeviceToken } from '../shell/cloud/device-tokens'

/** An entry of the cloud's list as a page's device. What only the page knows of it stays. */
export function toStoreDevice(entry: CloudDevice, devices: StoreDevice[]): StoreDevice {
  const deviceSn = serialNumberOf(entry)
  const existing = devices.find(device => isDevice(device, deviceSn))
  return {
    ...existing,
    id: existing?.id ?? deviceSn,
    name: entry.deviceName?.trim() || existing?.name || '',
    type: 'ipc',
    activity: 'active',
    bindStatus: 'bound',
    lastSeen: new Date().toISOString(),
    deviceSn,
    deviceToken: resolveDeviceToken({
      deviceId: deviceSn,
      existingToken: existing?.deviceToken,
      listToken: entry.deviceToken,
    }),
    productId: entry.productId || existing?.productId || '',
    triadId: existing?.triadId ?? '',
  }
}

/** The devices with this one in its place, or at the end when it is new. */
export function mergeStoreDevice(device: StoreDevice, devices: StoreDevice[]): StoreDevice[] {
  const isSame = (other: StoreDevice) => other.deviceSn === device.deviceSn || other.id === device.id
  return devices.some(isSame)
    ? devices.map(other => (isSame(other) ? { ...other, ...device } : other))
    : [...devices, device]
}

export function mergeStoreDevices(list: CloudDevice[], devices: StoreDevice[]): StoreDevice[] {
  return list
    .filter(entry => serialNumberOf(entry))
    .reduce((merged, entry) => mergeStoreDevice(toStoreDevice(entry, merged), merged), devices)
}

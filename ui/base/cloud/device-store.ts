import { create } from 'zustand'
import { resolveDeviceToken } from './device-tokens'
import { addSessionSteps } from './session-steps'

/** A meeting kit as the pages show, select and record with it. */
export interface StoreDevice {
  /** The serial number for a kit bound from this application. */
  id: string
  name: string
  type: string
  activity: 'active' | 'inactive'
  /** "inactive": not activated yet; "others": bound to another account. */
  bindStatus: 'bound' | 'unbound' | 'inactive' | 'others'
  /** ISO time. */
  lastSeen: string
  deviceSn: string
  /** Empty while unknown. */
  deviceToken: string
  productId: string
  triadId: string
  firmwareVersion?: string
  productIntroduction?: string
  productCertification?: string
}

/** A kit as the cloud lists it among those bound to the account. */
export interface CloudDevice {
  /** The serial number. */
  deviceId: string
  deviceSn?: string
  productId?: string
  model?: string
  deviceName?: string
  /** 1 while the kit is connected to the cloud. */
  online?: number
  deviceImage?: string
  iconUrl?: string
  deviceToken?: string
  status?: { state?: number }
}

const initial = {
  /** The kits of `boundList`, with what only the page knows of them, such as their tokens. */
  devices: [] as StoreDevice[],
  selectedDeviceId: null as string | null,
  /** Serial number of the kit attached by USB: null means not looked for yet, "" means there is none. */
  liveUsbSn: null as string | null,
  boundList: [] as CloudDevice[],
  /** Once a list is there, it stays when a later load fails. */
  boundListState: 'loading' as 'loading' | 'failed' | 'there',
}

interface DeviceState extends Readonly<typeof initial> {
  /** Keeps the selection when the new list still has it, else selects the first device. */
  setDevices: (devices: StoreDevice[]) => void
  setSelectedDeviceId: (id: string | null) => void
  setLiveUsbSn: (serialNumber: string | null) => void
  /** Also updates `devices`: kits that have left the list are removed. */
  setBoundList: (list: CloudDevice[]) => void
}

export const useDeviceStore = create<DeviceState>()(set => ({
  ...initial,
  setDevices: devices => set(state => withDevices(devices, state)),
  setSelectedDeviceId: selectedDeviceId => set({ selectedDeviceId }),
  setLiveUsbSn: liveUsbSn => set({ liveUsbSn }),
  setBoundList: boundList =>
    set(state => ({
      boundList,
      boundListState: 'there',
      ...withDevices(
        boundList.filter(serialNumberOf).map(entry => toStoreDevice(entry, state.devices)),
        state,
      ),
    })),
}))
addSessionSteps({ signedOut: () => useDeviceStore.setState(initial) })

const withDevices = (devices: StoreDevice[], { selectedDeviceId }: DeviceState) => ({
  devices,
  selectedDeviceId: devices.some(device => device.id === selectedDeviceId)
    ? selectedDeviceId
    : (devices[0]?.id ?? null),
})

export const isDevice = (device: StoreDevice, serialNumber: string): boolean =>
  device.deviceSn === serialNumber || device.id === serialNumber

/** Identifies a kit in the cloud's list: by its serial number, else by its id. */
export const serialNumberOf = ({ deviceSn, deviceId }: Partial<CloudDevice>): string =>
  deviceSn?.trim() || deviceId?.trim() || ''

/** The address of the product's picture. */
export const pictureOf = ({ deviceImage, iconUrl }: CloudDevice): string | undefined =>
  deviceImage?.trim() || iconUrl?.trim()

/** Adds to a kit what the page learns of it from elsewhere than the cloud's list. */
export function changeDevice(serialNumber: string, known: Partial<StoreDevice>): void {
  const { devices, setDevices } = useDeviceStore.getState()
  setDevices(devices.map(device => (isDevice(device, serialNumber) ? { ...device, ...known } : device)))
}

/** Puts the known token of a kit into the store, and returns it. */
export function syncDeviceTokenToStore(known: { deviceId: string; existingToken?: string }): string {
  const deviceId = known.deviceId.trim()
  const deviceToken = resolveDeviceToken({ ...known, deviceId })
  if (deviceId && deviceToken) changeDevice(deviceId, { deviceToken })
  return deviceId && deviceToken
}

function toStoreDevice(entry: CloudDevice, devices: StoreDevice[]): StoreDevice {
  const deviceSn = serialNumberOf(entry)
  const known = devices.find(device => isDevice(device, deviceSn))
  return {
    ...known,
    id: known?.id ?? deviceSn,
    name: entry.deviceName?.trim() || known?.name || '',
    type: 'ipc',
    activity: 'active',
    bindStatus: 'bound',
    lastSeen: new Date().toISOString(),
    deviceSn,
    deviceToken: resolveDeviceToken({
      deviceId: deviceSn,
      existingToken: known?.deviceToken,
      listToken: entry.deviceToken,
    }),
    productId: entry.productId || known?.productId || '',
    triadId: known?.triadId ?? '',
  }
}

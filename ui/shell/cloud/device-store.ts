import { create } from 'zustand'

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
  deviceType?: string
  deviceName?: string
  /** 1 while the kit is connected to the cloud. */
  online?: number
  deviceImage?: string
  iconUrl?: string
  location?: string
  deviceToken?: string
  status?: { state?: number; lastOnlineTime?: string | number }
  battery?: { visible?: boolean; percentage?: number; isCharging?: boolean }
}

interface DeviceState {
  devices: StoreDevice[]
  selectedDeviceId: string | null
  /** The kit attached by USB: null means not looked for yet, "" means there is none. */
  liveUsbSn: string | null
  boundList: CloudDevice[]
  /** True once a bound list has been set. */
  boundListReady: boolean
  /** Keeps the selection when the new list still has it, else selects the first device. */
  setDevices: (devices: StoreDevice[]) => void
  setSelectedDeviceId: (id: string | null) => void
  setLiveUsbSn: (serialNumber: string | null) => void
  setBoundList: (list: CloudDevice[]) => void
  clearBoundList: () => void
}

export const useDeviceStore = create<DeviceState>()(set => ({
  devices: [],
  selectedDeviceId: null,
  liveUsbSn: null,
  boundList: [],
  boundListReady: false,
  setDevices: devices =>
    set(({ selectedDeviceId }) => ({
      devices,
      selectedDeviceId: devices.some(device => device.id === selectedDeviceId)
        ? selectedDeviceId
        : (devices[0]?.id ?? null),
    })),
  setSelectedDeviceId: selectedDeviceId => set({ selectedDeviceId }),
  setLiveUsbSn: liveUsbSn => set({ liveUsbSn }),
  setBoundList: boundList => set({ boundList, boundListReady: true }),
  clearBoundList: () => set({ boundList: [], boundListReady: false }),
}))

export const isDevice = (device: StoreDevice, serialNumber: string): boolean =>
  device.deviceSn === serialNumber || device.id === serialNumber

/** By what an entry of the cloud's list is recognised. */
export const serialNumberOf = ({ deviceSn, deviceId }: Partial<CloudDevice>): string =>
  deviceSn?.trim() || deviceId?.trim() || ''

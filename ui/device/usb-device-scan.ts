import { deviceService } from '../shell/cloud/device-service'
import {
  isDevice,
  serialNumberOf,
  useDeviceStore,
  type CloudDevice,
  type StoreDevice,
} from '../shell/cloud/device-store'
import { readPluggedKit, type PluggedKit } from './usb-probe'

/** To whom a kit is bound: this account, another one, nobody. */
type UsbBindState = 'bound' | 'others' | 'unbound'

export interface ScannedUsbDevice extends PluggedKit {
  bindState: UsbBindState
  /** Both empty unless the account knows the kit. */
  name: string
  imageUrl: string
}

type UsbScanResult = { found: false } | { found: true; devices: ScannedUsbDevice[] }

/** What the device service says of a kit that the account doesn't list. */
interface Activation {
  productId?: string
  triadId?: string
  deviceId?: string
  bound?: boolean
  /** Bound to the account that asks. */
  boundMatched?: boolean
}

export function isDeviceBoundLocally(
  serialNumber: string,
  boundList: CloudDevice[] = [],
  devices: StoreDevice[] = [],
): boolean {
  const wanted = serialNumber.trim()
  if (!wanted) return false
  return (
    boundList.some(device => serialNumberOf(device) === wanted) ||
    devices.some(device => device.bindStatus === 'bound' && isDevice(device, wanted))
  )
}

function resolveUsbBindState(known: {
  deviceSn: string
  boundList: CloudDevice[]
  usbStore: StoreDevice[]
  activation?: Activation
}): UsbBindState {
  const { deviceSn, boundList, usbStore, activation } = known
  if (isDeviceBoundLocally(deviceSn, boundList, usbStore)) return 'bound'
  if (!activation?.bound) return 'unbound'
  return activation.boundMatched ? 'bound' : 'others'
}

/** Reads the plugged kit and asks the cloud whose it is. The kit's library sees one at most. */
export async function scanUsbDevices(
  boundList: CloudDevice[] = [],
  usbStore: StoreDevice[] = useDeviceStore.getState().devices,
): Promise<UsbScanResult> {
  const kit = await readPluggedKit()
  if (!kit) return { found: false }
  const { deviceSn } = kit
  const listed = boundList.find(device => serialNumberOf(device) === deviceSn)
  const stored = usbStore.find(device => isDevice(device, deviceSn))
  const bindState = resolveUsbBindState({ deviceSn, boundList, usbStore })
  const device: ScannedUsbDevice = {
    ...kit,
    name: listed?.deviceName?.trim() || stored?.name.trim() || '',
    imageUrl: listed?.deviceImage?.trim() || listed?.iconUrl?.trim() || '',
    bindState,
  }
  if (bindState !== 'unbound' || !kit.productId || !kit.triadId) return { found: true, devices: [device] }
  try {
    const activation = await checkActivation(kit)
    const told = resolveUsbBindState({ deviceSn, boundList, usbStore, activation })
    return { found: true, devices: [{ ...device, bindState: told }] }
  } catch (error) {
    console.error('[usb-device-scan] checkActivationList 失败', error)
    return { found: true, devices: [device] }
  }
}

async function checkActivation({
  productId,
  triadId,
  deviceSn,
}: PluggedKit): Promise<Activation | undefined> {
  const { list } = await deviceService.checkActivationList([{ productId, triadId, deviceId: deviceSn }])
  const entries = Array.isArray(list) ? (list as Activation[]) : []
  const ofThisKit = entries.filter(entry => entry.deviceId?.trim() === deviceSn)
  return (
    ofThisKit.find(entry => entry.productId?.trim() === productId && entry.triadId?.trim() === triadId) ??
    ofThisKit[0]
  )
}

const BOUND_ELSEWHERE_TEXTS = ['其他账号', 'already bound', 'bound to another', 'occupied by another']
const BOUND_ELSEWHERE_CODES = [5001, 5003, 1003]

/** Some of the device service's refusals carry a code, some only a text. */
export function isBoundToAnotherAccountError(error: unknown): boolean {
  const text = (error instanceof Error ? error.message : String(error)).toLowerCase()
  if (BOUND_ELSEWHERE_TEXTS.some(words => text.includes(words))) return true
  const code = (error as { businessStatus?: unknown } | null | undefined)?.businessStatus
  return BOUND_ELSEWHERE_CODES.includes(Number(code))
}

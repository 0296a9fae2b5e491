import { errorText } from '#contract/error-text'
import { deviceService } from '../base/cloud/device-service'
import { pictureOf, serialNumberOf, useDeviceStore } from '../base/cloud/device-store'
import { readPluggedKit, type PluggedKit } from './usb-probe'

/** To whom a kit is bound: this account, another one, nobody. */
type UsbBindState = 'bound' | 'others' | 'unbound'

export interface ScannedUsbDevice extends PluggedKit {
  bindState: UsbBindState
  /** Like `imageUrl`, empty unless the kit is bound to this account. */
  name: string
  imageUrl: string
}

/** What the device service says of a kit that the account doesn't list. */
interface Activation {
  productId?: string
  triadId?: string
  deviceId?: string
  bound?: boolean
  /** Bound to the account that asks. */
  boundMatched?: boolean
}

/** Reads the plugged-in kit and finds out whose it is. The list has one kit at most: the kit's library sees no more. */
export async function scanUsbDevices(): Promise<ScannedUsbDevice[]> {
  const kit = await readPluggedKit()
  if (!kit) return []
  const { boundList } = useDeviceStore.getState()
  const listed = boundList.find(entry => serialNumberOf(entry) === kit.deviceSn)
  const device = {
    ...kit,
    name: listed?.deviceName?.trim() ?? '',
    imageUrl: (listed && pictureOf(listed)) ?? '',
    bindState: listed ? ('bound' as const) : await askWhoseKit(kit),
  }
  return [device]
}

/** If the cloud doesn't answer, the kit counts as unbound: an attempt to bind it will tell. */
async function askWhoseKit({ productId, triadId, deviceSn }: PluggedKit): Promise<UsbBindState> {
  if (!productId || !triadId) return 'unbound'
  try {
    const { list } = await deviceService.checkActivationList([{ productId, triadId, deviceId: deviceSn }])
    const entries = Array.isArray(list) ? (list as Activation[]) : []
    const ofThisKit = entries.filter(entry => entry.deviceId?.trim() === deviceSn)
    const activation =
      ofThisKit.find(entry => entry.productId?.trim() === productId && entry.triadId?.trim() === triadId) ??
      ofThisKit[0]
    if (!activation?.bound) return 'unbound'
    return activation.boundMatched ? 'bound' : 'others'
  } catch (error) {
    console.error('[usb-device-scan] checkActivationList 失败', error)
    return 'unbound'
  }
}

const BOUND_ELSEWHERE_TEXTS = ['其他账号', 'already bound', 'bound to another', 'occupied by another']
const BOUND_ELSEWHERE_CODES = [5001, 5003, 1003]

/** Some of the device service's refusals carry a code, some only a text. */
export function isBoundToAnotherAccountError(error: unknown): boolean {
  const text = errorText(error).toLowerCase()
  if (BOUND_ELSEWHERE_TEXTS.some(words => text.includes(words))) return true
  const code = (error as { businessStatus?: unknown } | null | undefined)?.businessStatus
  return BOUND_ELSEWHERE_CODES.includes(Number(code))
}

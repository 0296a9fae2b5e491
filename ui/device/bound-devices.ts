import { toast } from 'sonner'
import { isTimeoutOrAbortError } from '../shell/cloud/cloud'
import { deviceService } from '../shell/cloud/device-service'
import { isDevice, useDeviceStore, type CloudDevice, type StoreDevice } from '../shell/cloud/device-store'
import { clearDeviceTokensOnUnbind } from '../shell/cloud/device-tokens'
import { getTranslator } from '../shell/i18n/i18n'
import { requestUsbPresenceProbe } from './usb-presence-controller'

const LIST_RETRY_DELAY_MS = 600
/** The device service refuses to unbind a kit that is recording. */
const RECORDING = 10000

/** Loads the account's kits from the cloud and looks for the plugged one anew. */
export async function refreshBoundList(): Promise<CloudDevice[]> {
  const { list } = await deviceService.deviceList().catch(async (error: unknown) => {
    if (!isTimeoutOrAbortError(error)) throw error
    await new Promise(resolve => setTimeout(resolve, LIST_RETRY_DELAY_MS))
    return deviceService.deviceList()
  })
  const { setBoundList, liveUsbSn } = useDeviceStore.getState()
  setBoundList(list)
  console.info('[Devices] device presence inputs', {
    devices: list.map(({ deviceId, deviceSn, online, status }) => ({
      deviceId: deviceId.trim(),
      deviceSn: deviceSn?.trim() || '(none)',
      online,
      state: status?.state,
    })),
    liveUsbSn: liveUsbSn ?? '(unprobed)',
  })
  requestUsbPresenceProbe({ earlyPolicy: 'confirm' })
  return list
}

/** Settles when the list shows the new name, or the user has read why it doesn't. */
export async function renameDevice({ deviceId }: CloudDevice, deviceName: string): Promise<void> {
  try {
    await deviceService.updateDevice({ deviceId, deviceName })
  } catch (error) {
    console.error('[Devices] updateDevice 失败', error)
    toast.error(getTranslator()('devices.toast.renameFailed'))
    return
  }
  const { boundList, devices, setBoundList, setDevices } = useDeviceStore.getState()
  setBoundList(boundList.map(entry => (entry.deviceId === deviceId ? { ...entry, deviceName } : entry)))
  setDevices(devices.map(device => (isDevice(device, deviceId) ? { ...device, name: deviceName } : device)))
  await refreshBoundList().catch(error => console.warn('[Devices] 重命名后刷新列表失败', error))
}

/** Answers whether the kit no longer belongs to the account; the user has read why it still does. */
export async function unbindDevice(entry: CloudDevice): Promise<boolean> {
  const { deviceId, productId = '' } = entry
  const deviceSn = resolveBoundDeviceSn(entry, useDeviceStore.getState().devices)
  try {
    await deviceService.unbindDevice({ deviceId, productId, deviceSn })
  } catch (error) {
    console.error('[Devices] unbindDevice 失败', error)
    const recording = (error as { businessStatus?: number }).businessStatus === RECORDING
    toast.error(getTranslator()(`devices.toast.${recording ? 'unbindRecording' : 'unbindFailed'}`))
    return false
  }
  clearDeviceTokensOnUnbind({ deviceId, deviceSn })
  const { boundList, devices, setBoundList, setDevices } = useDeviceStore.getState()
  setBoundList(boundList.filter(other => other.deviceId !== deviceId))
  setDevices(devices.filter(device => !isDevice(device, deviceId)))
  await refreshBoundList().catch(error => console.warn('[Devices] 解绑后刷新列表失败', error))
  return true
}

/** The cloud names a kit by its id; the page may know the serial number. */
export const resolveBoundDeviceSn = ({ deviceId }: CloudDevice, devices: StoreDevice[]): string =>
  devices.find(device => isDevice(device, deviceId))?.deviceSn || deviceId

export const resolveDeviceModel = ({ productId, model }: CloudDevice): string =>
  productId?.trim() || model?.trim() || ''

import { toast } from '../base/chrome/toast'
import { deviceService } from '../base/cloud/device-service'
import { changeDevice, serialNumberOf, useDeviceStore, type CloudDevice } from '../base/cloud/device-store'
import { clearDeviceTokensOnUnbind, saveSessionDeviceToken } from '../base/cloud/device-tokens'
import { sessionSignal } from '../base/cloud/session-token'
import { logRendererError } from '../base/host/renderer-log'
import { getTranslator } from '../base/i18n/i18n'
import type { PluggedKit } from './usb-probe'
import { requestUsbPresenceProbe } from './usb-presence-controller'

/** The device service refuses to unbind a kit that is recording. */
const RECORDING = 10000

/** Loads the account's kits, and looks for the plugged-in one again. Never rejects: see the store's `boundListState`. */
export async function refreshBoundList(): Promise<void> {
  const session = sessionSignal()
  const unlessThere = (boundListState: 'loading' | 'failed') => {
    if (useDeviceStore.getState().boundListState !== 'there') useDeviceStore.setState({ boundListState })
  }
  unlessThere('loading')
  try {
    const { list } = await deviceService.deviceList()
    useDeviceStore.getState().setBoundList(list)
    console.info('[Devices] device presence inputs', {
      devices: list.map(({ deviceId, deviceSn, online, status }) => ({
        deviceId: deviceId.trim(),
        deviceSn: deviceSn?.trim() || '(none)',
        online,
        state: status?.state,
      })),
      liveUsbSn: useDeviceStore.getState().liveUsbSn ?? '(unprobed)',
    })
    requestUsbPresenceProbe({ earlyPolicy: 'confirm' })
  } catch (error) {
    if (session.aborted) return
    unlessThere('failed')
    logRendererError('[Devices] deviceList 失败', { error })
  }
}

/** Binds the plugged-in kit to the account and returns its token; "" when the cloud gives none. */
export async function bindDevice(
  kit: Omit<PluggedKit, 'deviceToken'> & { name?: string; imageUrl?: string },
): Promise<string> {
  const session = sessionSignal()
  const { deviceSn, productId, triadId, secret } = kit
  try {
    const proof = { productId, triadId, secret, deviceId: deviceSn, deviceSn }
    const { deviceToken } = await deviceService.bindDevice(proof)
    if (deviceToken && !session.aborted) keepBoundKit(kit, deviceToken)
    return deviceToken
  } finally {
    // Also after a failure: the cloud may have bound the kit all the same.
    if (!session.aborted) void refreshBoundList()
  }
}

/** Adds the kit to the store at once, before the cloud's list is loaded again. */
function keepBoundKit(kit: Parameters<typeof bindDevice>[0], deviceToken: string): void {
  const { deviceSn, productId, triadId, name, imageUrl } = kit
  saveSessionDeviceToken({ deviceId: deviceSn, deviceToken })
  const { boundList, setBoundList, setSelectedDeviceId } = useDeviceStore.getState()
  const listed = boundList.find(entry => serialNumberOf(entry) === deviceSn)
  const fresh = { deviceId: deviceSn, productId, deviceName: name, deviceImage: imageUrl, online: 1 }
  setBoundList([...boundList.filter(entry => entry !== listed), { ...(listed ?? fresh), deviceToken }])
  changeDevice(deviceSn, { triadId })
  setSelectedDeviceId(deviceSn)
}

/** Resolves when the list shows the new name, or a toast has told that renaming failed. */
export async function renameDevice({ deviceId }: CloudDevice, deviceName: string): Promise<void> {
  const session = sessionSignal()
  try {
    await deviceService.updateDevice({ deviceId, deviceName })
    if (session.aborted) return
  } catch (error) {
    console.error('[Devices] updateDevice 失败', error)
    if (session.aborted) return
    toast.error(getTranslator()('devices.toast.renameFailed'))
    void refreshBoundList() // the cloud may have renamed the kit all the same
    return
  }
  const { boundList, setBoundList } = useDeviceStore.getState()
  setBoundList(boundList.map(entry => (entry.deviceId === deviceId ? { ...entry, deviceName } : entry)))
  void refreshBoundList()
}

/** Resolves to whether the kit was unbound. If it wasn't, a toast has told why. */
export async function unbindDevice(entry: CloudDevice): Promise<boolean> {
  const { deviceId, productId = '' } = entry
  const deviceSn = serialNumberOf(entry)
  const session = sessionSignal()
  try {
    await deviceService.unbindDevice({ deviceId, productId, deviceSn })
    if (session.aborted) return true
  } catch (error) {
    console.error('[Devices] unbindDevice 失败', error)
    if (session.aborted) return false
    const recording = (error as { businessStatus?: number }).businessStatus === RECORDING
    toast.error(getTranslator()(`devices.toast.${recording ? 'unbindRecording' : 'unbindFailed'}`))
    void refreshBoundList() // the cloud may have unbound the kit all the same
    return false
  }
  clearDeviceTokensOnUnbind({ deviceId, deviceSn })
  const { boundList, setBoundList } = useDeviceStore.getState()
  setBoundList(boundList.filter(other => other.deviceId !== deviceId))
  void refreshBoundList()
  return true
}

export const resolveDeviceModel = ({ productId, model }: CloudDevice): string =>
  productId?.trim() || model?.trim() || ''

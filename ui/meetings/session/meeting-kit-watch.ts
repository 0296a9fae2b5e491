import { captureCameraBaseline, isCameraStillPlugged } from '../../device/camera-baseline'
import { leaveChangedKitTo } from '../../device/usb-presence-controller'
import { useDeviceStore } from '../../base/cloud/device-store'

/** The time after which a kit can be read again that registers anew with the system. */
const RECHECK_DELAY_MS = 1500
const TAG = '[meeting-device-offline]'

/**
 * Watches the kit of a meeting and tells once when it is gone. Every sign of a loss is checked against the camera,
 * which stays listed while the rest of the kit registers anew. Answers the function that ends the watch.
 */
export function watchMeetingKit(meetingSn: string, onLost: (trigger: string) => void): () => void {
  const life = new AbortController()
  leaveChangedKitTo(life.signal)
  const isOver = () => life.signal.aborted
  const hasCamera = () => isCameraStillPlugged({ allowWithoutBaseline: true }).catch(() => false)
  let confirming = false
  let recheckTimer: ReturnType<typeof setTimeout> | undefined

  async function confirmLoss(trigger: string): Promise<void> {
    if (confirming || isOver()) return
    confirming = true
    const stays = await hasCamera()
    confirming = false
    if (isOver()) return
    if (!stays) {
      life.abort()
      return onLost(trigger)
    }
    console.info(`${TAG} 摄像头仍被枚举，忽略离线结束`, { trigger })
    useDeviceStore.getState().setLiveUsbSn(meetingSn)
  }

  function onSerialNumber(liveUsbSn: string | null): void {
    if (liveUsbSn === meetingSn) void captureCameraBaseline()
    else if (liveUsbSn !== null) void confirmLoss('liveUsbSn_edge')
  }

  async function recheck(): Promise<void> {
    recheckTimer = undefined
    const { ok, exist, sn } = await window.usbxu.probePresenceAsync({ force: true })
    const { liveUsbSn, setLiveUsbSn } = useDeviceStore.getState()
    const pluggedSn = ok && exist ? sn.trim() : ''
    if (isOver()) return
    if (pluggedSn === meetingSn) return setLiveUsbSn(meetingSn)
    if (!ok && liveUsbSn === meetingSn) return
    await confirmLoss('hotplug_changed_watchdog')
  }

  const stopHotplug = window.usbxu.onHotplug(({ kind }) => {
    if (kind === 'changed') {
      recheckTimer ??= setTimeout(() => void recheck(), RECHECK_DELAY_MS)
      return
    }
    clearTimeout(recheckTimer)
    recheckTimer = undefined
    if (kind === 'detach') void confirmLoss('hotplug_detach')
  })
  const stopStore = useDeviceStore.subscribe(({ liveUsbSn }, before) => {
    if (liveUsbSn !== before.liveUsbSn) onSerialNumber(liveUsbSn)
  })
  life.signal.addEventListener('abort', () => {
    stopHotplug()
    stopStore()
    clearTimeout(recheckTimer)
  })
  onSerialNumber(useDeviceStore.getState().liveUsbSn)
  return () => life.abort()
}

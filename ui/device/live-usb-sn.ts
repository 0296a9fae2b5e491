import { serialNumberOf, type CloudDevice } from '../base/cloud/device-store'
import type { UsbPresenceProbe } from './usb-probe'

/**
 * What an empty reading does to the known serial number: "confirm" clears it, "sticky" keeps it, since a kit that
 * registers anew reads empty for a moment.
 */
export type UsbClearPolicy = 'sticky' | 'confirm'

type LiveUsbSnCommit =
  | { committed: true; sn: string }
  | { committed: false; reason: 'not-ready' | 'sticky-offline' | 'pending-enumeration' }

/**
 * Whether a probe changes the store's `liveUsbSn`. A store that has never seen a kit stays unprobed (null):
 * an empty reading alone doesn't say that there is none.
 */
export function resolveLiveUsbSnCommit({
  probe,
  currentLiveUsbSn,
  clearPolicy,
}: {
  probe: UsbPresenceProbe
  currentLiveUsbSn: string | null
  clearPolicy: UsbClearPolicy
}): LiveUsbSnCommit {
  if (!probe.ready) return { committed: false, reason: 'not-ready' }
  const sn = probe.sn.trim()
  if (sn) return { committed: true, sn }
  if (!currentLiveUsbSn?.trim()) return { committed: false, reason: 'pending-enumeration' }
  return clearPolicy === 'confirm'
    ? { committed: true, sn: '' }
    : { committed: false, reason: 'sticky-offline' }
}

/** A kit is online while it is plugged in. Before the first probe of USB, the cloud's state counts. */
export function isDeviceOnline(device: Partial<CloudDevice>, liveUsbSn: string | null): boolean {
  const matchTarget = serialNumberOf(device)
  const exactMatch = matchTarget !== '' && matchTarget === liveUsbSn?.trim()
  const onlineInCloud = Number(device.online) === 1 || Number(device.status?.state) === 1
  const result = liveUsbSn === null ? onlineInCloud : exactMatch
  console.info('[usb-presence] online match', {
    deviceId: device.deviceId || '(none)',
    deviceSn: device.deviceSn || '(none)',
    matchTarget: matchTarget || '(none)',
    liveUsbSn: liveUsbSn ?? '(unprobed)',
    exactMatch,
    online: device.online,
    statusState: device.status?.state,
    source: liveUsbSn === null ? 'cloud-status' : 'local-usb-sn',
    result,
  })
  return result
}

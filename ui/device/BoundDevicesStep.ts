import { useEffect } from 'react'
import { useDeviceStore } from '../base/cloud/device-store'
import { useNetworkOnline } from '../base/cloud/network'
import { refreshBoundList } from './bound-devices'

/** Learns from the cloud which kits the user has bound, and again whenever the network returns. */
export function BoundDevicesStep() {
  const online = useNetworkOnline()
  useEffect(() => {
    // Without a network the first try fails, and the pages say so.
    if (online || useDeviceStore.getState().boundListState === 'loading') void refreshBoundList()
  }, [online])
  return null
}

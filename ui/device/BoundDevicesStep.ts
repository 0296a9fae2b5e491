import { useEffect } from 'react'
import { useDeviceStore } from '../base/cloud/device-store'
import { useNetworkOnline } from '../base/cloud/network'
import { refreshBoundList } from './bound-devices'

/** Loads the list of bound kits, and again whenever the network returns. */
export function BoundDevicesStep() {
  const online = useNetworkOnline()
  useEffect(() => {
    // The first load is tried even without a network: it fails, and the pages then say so.
    if (online || useDeviceStore.getState().boundListState === 'loading') void refreshBoundList()
  }, [online])
  return null
}

import { useEffect } from 'react'
import { isAbortError } from '../shell/cloud/cloud'
import { deviceService, type DeviceList } from '../shell/cloud/device-service'
import { useDeviceStore } from '../shell/cloud/device-store'
import { logRendererError } from '../shell/host/renderer-log'
import { mergeStoreDevices } from './store-devices'

const RETRY_DELAY_MS = 800

/** Learns from the cloud which kits the user has bound. */
export function BoundDevicesStep() {
  useEffect(() => {
    let left = false
    void listOrRetryOnce().then(({ list }) => {
      if (left || list.length === 0) return
      const { devices, setDevices, setBoundList } = useDeviceStore.getState()
      setDevices(mergeStoreDevices(list, devices))
      setBoundList(list)
    })
    return () => {
      left = true
    }
  }, [])
  return null
}

async function listOrRetryOnce(): Promise<DeviceList> {
  try {
    return await deviceService.deviceList().catch(async (error: unknown) => {
      if (isAbortError(error)) throw error
      await new Promise(resolve => setTimeout(resolve, RETRY_DELAY_MS))
      return deviceService.deviceList()
    })
  } catch (error) {
    if (!isAbortError(error)) logRendererError('Sidebar.backfillBoundDevices', { error })
    return { list: [] }
  }
}

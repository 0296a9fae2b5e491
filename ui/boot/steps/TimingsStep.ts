import { useEffect } from 'react'
import { resolveCloudBaseUrl } from '../../base/cloud/cloud-address'
import { recordStartTimings } from '../start-timings'

/** Writes the cloud's address to the console, and to the log how long the start took. */
export function TimingsStep() {
  useEffect(() => {
    const address = resolveCloudBaseUrl()
    console.info('🌍 Current Environment (App):', {
      environment: 'Production',
      cloud: address,
      host: new URL(address).host,
      mode: 'production',
      time: new Date().toISOString(),
    })
    return recordStartTimings()
  }, [])
  return null
}

import { useEffect } from 'react'
import { resolveCloudBaseUrl } from '../../base/cloud/cloud-address'
import { recordStartTimings } from '../start-timings'

/** Tells the console what the page runs against, and the log how long its start took. */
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

import { CLOUD_URL, RUNTIME_PROVISIONING, USB_DEVICE_DETECT } from '#contract/build-settings'

/** Whether the start provisions the agent runtime and may start its gateway by itself. */
export function isOpenClawRuntimeEnabled(): boolean {
  return isOn(RUNTIME_PROVISIONING)
}

export function isUsbDeviceDetectEnabled(): boolean {
  return isOn(USB_DEVICE_DETECT)
}

export function isOn(text: string): boolean {
  return text.toLowerCase() !== 'false'
}

/** Address patterns of the cloud, whose answers the pages may read. */
export function buildCorsWebRequestUrlPatterns(origins: string[] = [CLOUD_URL]): string[] {
  const patterns = origins
    .map(origin => origin.trim())
    .filter(origin => origin !== '' && origin !== 'undefined')
    .map(origin => (origin.endsWith('/*') ? origin : `${origin.replace(/\/+$/, '')}/*`))
  return [...new Set(patterns)]
}

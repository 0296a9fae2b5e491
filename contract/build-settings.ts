/** Texts that the build puts in place of these names. */
declare const __KELVANE_CLOUD_URL__: string
declare const __KELVANE_RUNTIME_PROVISIONING__: string
declare const __KELVANE_USB_DEVICE_DETECT__: string

export const CLOUD_URL: string = __KELVANE_CLOUD_URL__
export const RUNTIME_PROVISIONING: string = __KELVANE_RUNTIME_PROVISIONING__
export const USB_DEVICE_DETECT: string = __KELVANE_USB_DEVICE_DETECT__

/** Texts that the build puts in place of these names. */
declare const __KELVANE_CLOUD_URL__: string
declare const __KELVANE_RUNTIME_PROVISIONING__: string
declare const __KELVANE_USB_DEVICE_DETECT__: string
declare const __KELVANE_DOCUMENTATION_URL__: string
declare const __KELVANE_ISSUES_URL__: string
declare const __KELVANE_RUNTIME_DOCUMENTATION_URL__: string

export const CLOUD_URL: string = __KELVANE_CLOUD_URL__
export const RUNTIME_PROVISIONING: string = __KELVANE_RUNTIME_PROVISIONING__
export const USB_DEVICE_DETECT: string = __KELVANE_USB_DEVICE_DETECT__
/** Where the Help menu leads. */
export const DOCUMENTATION_URL: string = __KELVANE_DOCUMENTATION_URL__
export const ISSUES_URL: string = __KELVANE_ISSUES_URL__
export const RUNTIME_DOCUMENTATION_URL: string = __KELVANE_RUNTIME_DOCUMENTATION_URL__

export interface UsbNativeRequest {
  op: 'ping' | 'probe' | 'readTriple'
  force?: boolean
}

export interface UsbNativeReply {
  ok: boolean
  ms?: number
  result?: unknown
  error?: string
  timedOut?: boolean
  cached?: boolean
}

/** Something changed on the USB bus, or may have while the computer slept. */
export interface UsbHotplugEvent {
  kind: string
  source: string
  wParam?: number
  wParamHex?: string
}

/** After a kit was plugged in or out, the system needs this long to register it. Until then it must not be read. */
export const REENUMERATION_COOLDOWN_MS = 1200

/** The functions of the meeting kit's native library. */
export type KitFunction =
  | 'check_device_exist'
  | 'get_sn'
  | 'ReadTripleData'
  | 'WriteTripleData'
  | 'SetDataSaveAddress'
  | 'WriteToken'
  | 'ReadToken'

/**
 * Calls a function of the kit's library. The library writes texts into buffers: `outputSizes` are the buffers' sizes in
 * bytes, `outputs` the texts. All arguments and results are plain data, so that a call can cross a process border.
 */
export type KitCall = (
  name: KitFunction,
  inputs: (string | number)[],
  outputSizes: number[],
) => { value: number | boolean; outputs: string[] }

export interface SerialNumberRecord {
  /** 0 means success. */
  code: number
  sn: string
}

/** The kit's identity at the device service. The fields are spelt as in the kit's library. */
export interface TriadRecord {
  code: number
  productID: string
  traidID: string
  secret: string
}

interface TokenRecord {
  code: number
  token: string
}

export interface PresenceProbeReply {
  ok: boolean
  exist: boolean
  sn: string
  /** The service process repeated an earlier answer and did not ask the kit again. */
  cached?: boolean
  timedOut?: boolean
  error?: string
  ms?: number
}

/** The meeting kit's functions for pages. All except `probePresenceAsync` block the page until the kit answers. */
export interface KitDevice {
  /** The names of all functions in the kit's library. Empty except on Windows. */
  listExports(): string[]
  checkDeviceExist(): boolean
  getDeviceSN(bufferSize?: number): SerialNumberRecord
  readTripleData(bufferSize?: number): TriadRecord
  writeTripleData(productID: string, traidID: string, secret: string): number
  readToken(bufferSize?: number): TokenRecord
  writeToken(token: string): number
  setDataSaveAddress(address: number): number
  /** The signature that shows the device service that the caller has the kit: an MD5 over both texts and the salt. */
  generateDeviceSign(first: string, second: string, salt?: string): { salt: string; sign: string }
  /** Calls a function of the kit's library by its name there. */
  invoke(
    name: string,
    ...args: unknown[]
  ): { ok: true; value: number | boolean } | { ok: false; error: string }
  getDllPath(): string | null
  /** Whether the kit is plugged in. The service process asks the kit, so the page isn't blocked. Never rejects. */
  probePresenceAsync(options?: { force?: boolean }): Promise<PresenceProbeReply>
  /** Returns a function that ends the subscription. */
  onHotplug(listener: (event: UsbHotplugEvent) => void): () => void
}

export interface UsbNativeRequest {
  op: 'ping' | 'probe' | 'readTriple'
  force?: boolean
}

export interface UsbProbeResult {
  exist: boolean
  sn: string
  nativePath: string | null
}

export type UsbNativeResult = { ready: boolean } | UsbProbeResult | TriadRecord

export type UsbNativeReply =
  | { ok: true; ms: number; cached?: true; result: UsbNativeResult }
  | { ok: false; ms: number; error: string; timedOut?: boolean }

/** A USB device was plugged in or out, or may have been while the computer slept. */
export interface UsbHotplugEvent {
  kind: 'attach' | 'detach' | 'changed'
  source: string
  wParam?: number
  wParamHex?: string
}

/** A kit that has just been plugged in or out registers with the system anew and must not be read meanwhile. */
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
 * One call of the kit's library. Everything it takes and gives is plain data, so that a call can cross
 * a process border: `outputSizes` are the bytes for each text that the library writes, `outputs` those texts.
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

/** Who the kit is to the device service. Spelt as the kit's library spells it. */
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
  /** The service process answered from memory. */
  cached?: boolean
  timedOut?: boolean
  error?: string
  ms?: number
}

/** The meeting kit as a page reaches it. All but the probe block the page while the kit answers. */
export interface KitDevice {
  /** Names that a Windows library exports. */
  listExports(): string[]
  checkDeviceExist(): boolean
  getDeviceSN(bufferSize?: number): SerialNumberRecord
  readTripleData(bufferSize?: number): TriadRecord
  writeTripleData(productID: string, traidID: string, secret: string): number
  readToken(bufferSize?: number): TokenRecord
  writeToken(token: string): number
  setDataSaveAddress(address: number): number
  /** Proves to the device service that the caller holds the kit: an MD5 over both texts and the salt. */
  generateDeviceSign(first: string, second: string, salt?: string): { salt: string; sign: string }
  /** Calls a function of the library by its own name. */
  invoke(
    name: string,
    ...args: unknown[]
  ): { ok: true; value: number | boolean } | { ok: false; error: string }
  getDllPath(): string | null
  /** Asks through the service process and never raises. */
  probePresenceAsync(options?: { force?: boolean }): Promise<PresenceProbeReply>
  /** Answers the function that ends the subscription. */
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

/** Something changed on the USB bus, or may have while the computer slept. */
export interface UsbHotplugEvent {
  kind: 'attach' | 'detach' | 'changed'
  source: string
  wParam?: number
  wParamHex?: string
}

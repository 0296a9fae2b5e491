import type { KitDevice } from '#contract/usb'
import { pause } from '../base/pause'

/** Several screens that react to one event share one reading of the kit. */
const USB_PROBE_CACHE_MS = 500

/** For this long after a change on the cable the kit isn't read, and seems to be missing. */
const USB_SETTLE_MS = 1200

/** The pause before a kit that gave no answer in time is asked again. */
export const USB_RETRY_DELAY_MS = 2000
/** A search gives up a kit that couldn't be read for so long. */
const SEARCH_PATIENCE_MS = 8000

const TRIAD_CHARS = 128
const SERIAL_NUMBER_CHARS = 64
const TOKEN_CHARS = 256

/**
 * Not ready: the page has no access to the kit, or the kit gave no answer in time. The serial number may be empty while
 * the kit registers.
 */
export type UsbPresenceProbe = { ready: false } | { ready: true; exist: boolean; sn: string }

/** Identifies the kit to the device service. The secret is never logged nor stored. */
interface UsbTriad {
  productId: string
  triadId: string
  secret: string
}

export interface PluggedKit extends UsbTriad {
  deviceSn: string
  deviceToken: string
}

let lastAnswer: { probe: Promise<UsbPresenceProbe>; at: number } | undefined

/** Looks for the kit through the service process: a hanging kit would freeze the page. It keeps its last known state. */
export function probeUsbPresence({ force = false } = {}): Promise<UsbPresenceProbe> {
  if (!force && lastAnswer && performance.now() - lastAnswer.at < USB_PROBE_CACHE_MS) return lastAnswer.probe
  const probe = lookForKit(force)
  lastAnswer = { probe, at: performance.now() }
  return probe
}

async function lookForKit(force: boolean): Promise<UsbPresenceProbe> {
  const kit = pageKit()
  if (!kit) return { ready: false }
  const { exist, sn, timedOut } = await kit.probePresenceAsync({ force })
  if (timedOut) return { ready: false }
  return { ready: true, exist, sn: exist ? sanitizeUsbString(sn, SERIAL_NUMBER_CHARS) : '' }
}

/** Whether the kit was pulled out, or another one is in its place. */
export async function isKitGone(deviceSn: string): Promise<boolean> {
  const probe = await probeUsbPresence({ force: true })
  return probe.ready && (!probe.exist || (probe.sn !== '' && probe.sn !== deviceSn))
}

export function readUsbTriadData(): UsbTriad {
  const triad = answerOf(() => pageKit()?.readTripleData())
  return {
    productId: sanitizeUsbString(triad?.productID),
    triadId: sanitizeUsbString(triad?.traidID),
    secret: sanitizeUsbString(triad?.secret),
  }
}

/** Reads the plugged-in kit's data. Undefined when there is no kit with a serial number, or when the kit hangs. */
export async function readPluggedKit(): Promise<PluggedKit | undefined> {
  const kit = pageKit()
  if (!kit) return undefined
  // The service process looks first: a kit that hangs would freeze the page.
  const begun = performance.now()
  let probe = await kit.probePresenceAsync()
  while ((probe.cached || probe.timedOut) && performance.now() - begun < SEARCH_PATIENCE_MS) {
    await pause(probe.cached ? USB_SETTLE_MS : USB_RETRY_DELAY_MS)
    probe = await kit.probePresenceAsync()
  }
  if (probe.timedOut) return undefined
  const deviceSn = isAttached(kit) ? readSerialNumber(kit) : ''
  if (!deviceSn) return undefined
  const token = answerOf(() => kit.readToken().token)
  return { deviceSn, ...readUsbTriadData(), deviceToken: sanitizeUsbString(token, TOKEN_CHARS) }
}

const isAttached = (kit: KitDevice) => answerOf(() => kit.checkDeviceExist()) === true
const readSerialNumber = (kit: KitDevice) =>
  sanitizeUsbString(
    answerOf(() => kit.getDeviceSN().sn),
    SERIAL_NUMBER_CHARS,
  )

/** Undefined in a page that was opened without the bridge script. */
const pageKit = (): KitDevice | undefined => window.usbxu

/** Undefined when the kit fails to answer, as if there were none. */
function answerOf<Answer>(ask: () => Answer): Answer | undefined {
  try {
    return ask()
  } catch {
    return undefined
  }
}

/** Cleans a text from one of the kit's fixed buffers. A text that is too long can't be right and becomes "". */
function sanitizeUsbString(value: string | undefined, maxChars = TRIAD_CHARS): string {
  const text = value?.replaceAll('\0', '').trim() ?? ''
  return Array.from(text).length > maxChars ? '' : text
}

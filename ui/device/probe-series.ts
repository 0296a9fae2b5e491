import type { UsbClearPolicy } from './live-usb-sn'

/** How long it takes until a kit that was just plugged in can be read. */
const USB_PROBE_FOLLOWUP_MS = 800
/** How long it takes until an empty reading surely means that there is no kit. */
const USB_PROBE_LATE_MS = 2800

export interface ProbeSeries {
  earlyPolicy?: UsbClearPolicy
  latePolicy?: UsbClearPolicy
  /** Also probe at once. */
  immediate?: boolean
}

/**
 * Probes for the kit several times after a change on the cable, the last time without any cache.
 * Returns a function that cancels the remaining probes.
 */
export function scheduleUsbPresenceProbes(
  probe: (policy: UsbClearPolicy, force: boolean) => unknown,
  { earlyPolicy = 'sticky', latePolicy = 'confirm', immediate = true }: ProbeSeries = {},
): () => void {
  if (immediate) probe(earlyPolicy, false)
  const followup = setTimeout(() => probe(earlyPolicy, false), USB_PROBE_FOLLOWUP_MS)
  const late = setTimeout(() => probe(latePolicy, true), USB_PROBE_LATE_MS)
  return () => {
    clearTimeout(followup)
    clearTimeout(late)
  }
}

import type { UsbClearPolicy } from './live-usb-sn'

/** Until a kit that was just plugged in can be read. */
const USB_PROBE_FOLLOWUP_MS = 800
/** Until an empty reading can be believed. */
const USB_PROBE_LATE_MS = 2800

export interface ProbeSeries {
  earlyPolicy?: UsbClearPolicy
  latePolicy?: UsbClearPolicy
  /** Also probe at once. */
  immediate?: boolean
}

/**
 * Looks for the kit several times after something has changed on the cable, the last time past every cache.
 * Answers the way to cancel the probes that are still to come.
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

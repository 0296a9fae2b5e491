import { powerMonitor, type BrowserWindow } from 'electron'
import { errorText } from '#contract/error-text'
import type { UsbHotplugEvent } from '#contract/usb'
import { logger } from '../core/logger'
import { push } from '../core/request-channel'
import { clearUsbProbeCacheOffline, markUsbReenumerationCooldown } from './usb-native-host'

const WM_DEVICECHANGE = 0x0219
const USB_HOTPLUG_DEBOUNCE_MS = 800
const USB_HOTPLUG_MAX_COALESCE_MS = 2500
const USB_HOTPLUG_EMIT_COOLDOWN_MS = 1200
const USB_HOTPLUG_LOG_THROTTLE_MS = 2000

type Kind = UsbHotplugEvent['kind']

/** By the wParam of Windows' message: DBT_DEVICEARRIVAL, …REMOVEPENDING, …REMOVECOMPLETE, DBT_DEVNODES_CHANGED. */
const KINDS = new Map<number, Kind>([
  [0x8000, 'attach'],
  [0x8003, 'detach'],
  [0x8004, 'detach'],
  [0x0007, 'changed'],
])

const hex = (wParam: number) => `0x${wParam.toString(16)}`

/**
 * Turns the many messages that plugging in one device causes into one event. It is emitted when no message has come for
 * a moment or when they have gone on for long enough, and never soon after the last event.
 */
export function createHotplugDebouncer(emit: (event: UsbHotplugEvent) => void) {
  let pending: { kind: Kind; wParam: number; since: number } | undefined
  let timer: NodeJS.Timeout | undefined
  let lastEmit = -Infinity

  function flushDelay(since: number): number {
    const now = performance.now()
    const cooldownLeft = Math.max(0, lastEmit + USB_HOTPLUG_EMIT_COOLDOWN_MS - now)
    if (now - since >= USB_HOTPLUG_MAX_COALESCE_MS) return cooldownLeft
    return Math.max(USB_HOTPLUG_DEBOUNCE_MS, cooldownLeft)
  }

  function flush(): void {
    if (!pending) return
    const { kind, wParam } = pending
    pending = undefined
    lastEmit = performance.now()
    emit({ kind, source: 'wm-devicechange', wParam, wParamHex: hex(wParam) })
  }

  return {
    add(wParam: number): void {
      const kind = KINDS.get(wParam)
      if (!kind) return
      const merged = !pending || pending.kind === kind ? kind : 'changed'
      pending = { kind: merged, wParam, since: pending?.since ?? performance.now() }
      clearTimeout(timer)
      timer = setTimeout(flush, flushDelay(pending.since))
    },
    cancel(): void {
      clearTimeout(timer)
      pending = undefined
    },
  }
}

let target: BrowserWindow | undefined
let listensToPower = false
const debouncer = createHotplugDebouncer(emitUsbHotplug)

/** Tells the window's page when USB devices come and go, or may have while the computer slept. */
export function attachUsbHotplugWatcher(window: BrowserWindow): void {
  target = window
  listenToPower()
  if (process.platform === 'win32') hookWin32DeviceChange(window)
  // The hook for Windows' messages needs no removal: it ends with the window.
  window.once('closed', () => {
    if (target !== window) return
    target = undefined
    debouncer.cancel()
  })
}

function emitUsbHotplug(event: UsbHotplugEvent): void {
  markUsbReenumerationCooldown()
  if (event.kind !== 'attach') clearUsbProbeCacheOffline()
  logger.info('[usb-hotplug] 通知渲染进程', event)
  try {
    push(target, 'usbxu:hotplug', event)
  } catch (error) {
    logger.warn('[usb-hotplug] 通知渲染进程失败', { error: errorText(error) })
  }
}

function listenToPower(): void {
  if (listensToPower) return
  listensToPower = true
  powerMonitor.on('resume', () => emitUsbHotplug({ kind: 'changed', source: 'power-resume' }))
  powerMonitor.on('unlock-screen', () => emitUsbHotplug({ kind: 'changed', source: 'power-unlock' }))
}

function hookWin32DeviceChange(window: BrowserWindow): void {
  const logMessage = throttledLog()
  try {
    window.hookWindowMessage(WM_DEVICECHANGE, wParam => {
      const code = readDeviceChangeWparam(wParam)
      logMessage(code)
      debouncer.add(code)
    })
    logger.info('[usb-hotplug] 已监听 Windows WM_DEVICECHANGE')
  } catch (error) {
    logger.warn('[usb-hotplug] WM_DEVICECHANGE 监听失败，仅依赖界面的媒体设备变化事件', {
      error: errorText(error),
    })
  }
}

/** Windows gives wParam as a pointer-sized number; the code is in its first four bytes. */
const readDeviceChangeWparam = (wParam: Buffer): number => (wParam.length >= 4 ? wParam.readUInt32LE(0) : 0)

/** Logs only some of the messages: plugging in one device sends dozens. */
function throttledLog(): (wParam: number) => void {
  let lastLog = -Infinity
  let suppressedSinceLastLog = 0
  return wParam => {
    if (performance.now() - lastLog < USB_HOTPLUG_LOG_THROTTLE_MS) {
      suppressedSinceLastLog++
      return
    }
    const kind = KINDS.get(wParam) ?? null
    const details = { wParam, wParamHex: hex(wParam), kind, suppressedSinceLastLog }
    logger.info('[usb-hotplug] WM_DEVICECHANGE', details)
    lastLog = performance.now()
    suppressedSinceLastLog = 0
  }
}

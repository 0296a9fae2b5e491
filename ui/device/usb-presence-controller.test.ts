/*
 * Drives the presence controller through faked time, with a stubbed page that stands in for the
 * kit, the hotplug bridge and the camera list. Each test switches the watch on, changes what the
 * stubs answer or fires an event, moves the clock and reads the serial number from the real device
 * store. The amounts of time matter: they are chosen around the controller's probes at 0, 800 and
 * 2800 ms and its 2000 ms retry.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { PresenceProbeReply, UsbHotplugEvent } from '#contract/usb'
import '../base/cloud/fake-page'
import { useDeviceStore } from '../base/cloud/device-store'
import { awaitKit, setUsbPresenceEnabled } from './usb-presence-controller'

/** The kit and the cameras that the system lists. */
let kit: { sn: string; cameras: number; error?: string; probes: number }
let hotplug: (event: UsbHotplugEvent) => void
let answer: () => Promise<PresenceProbeReply>
const liveUsbSn = () => useDeviceStore.getState().liveUsbSn

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'info').mockReturnValue()
  kit = { sn: 'A', cameras: 1, probes: 0 }
  // Reads `kit` at each call, so a test that changes it alters the next probe. An `error` makes
  // `ok` false.
  answer = async () => ({ ok: !kit.error, exist: kit.sn !== '', sn: kit.sn, error: kit.error })
  const usbxu = {
    probePresenceAsync: () => {
      kit.probes++
      return answer()
    },
    onHotplug: (listener: typeof hotplug) => {
      // Keeps the controller's own listener, which lets a test send cable events by hand.
      hotplug = listener
      return () => undefined
    },
  }
  vi.stubGlobal('window', Object.assign(new EventTarget(), { usbxu }))
  vi.stubGlobal('document', new EventTarget())
  const enumerateDevices = async () => Array.from({ length: kit.cameras }, () => ({ kind: 'videoinput' }))
  vi.stubGlobal('navigator', { mediaDevices: Object.assign(new EventTarget(), { enumerateDevices }) })
})
afterEach(() => {
  // Comes before the real timers and globals return: it clears timers set on the fake clock, and
  // sets the store, which outlives a test, back to null.
  setUsbPresenceEnabled(false)
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

async function watchKit(): Promise<void> {
  setUsbPresenceEnabled(true)
  await vi.advanceTimersByTimeAsync(3000)
  expect(liveUsbSn()).toBe('A')
}

test('a kit that is pulled out is offline before the last probe', async () => {
  await watchKit()
  Object.assign(kit, { sn: '', cameras: 0 })
  hotplug({ kind: 'detach', source: 'test' })
  // Ends well before the forced probe at 2800 ms, so the empty value must come from the detach
  // handling or an early probe.
  await vi.advanceTimersByTimeAsync(1300)
  expect(liveUsbSn()).toBe('')
})

test('a detached kit whose camera stays listed is online until the last probe finds nothing', async () => {
  await watchKit()
  kit.sn = ''
  hotplug({ kind: 'detach', source: 'test' })
  // The new series starts after the camera check, so its last probe is still due at 3500 ms. The
  // sticky one before it read empty and kept "A".
  await vi.advanceTimersByTimeAsync(3500)
  expect(liveUsbSn()).toBe('A')
  await vi.advanceTimersByTimeAsync(1000)
  expect(liveUsbSn()).toBe('')
})

test('a service process that is still starting is asked again, but not for ever', async () => {
  kit.error = 'No handler registered'
  setUsbPresenceEnabled(true)
  // Five retries of 2000 ms are used up long before this minute ends, so the count must stand
  // still in the next.
  await vi.advanceTimersByTimeAsync(60_000)
  const asked = kit.probes
  await vi.advanceTimersByTimeAsync(60_000)
  expect(kit.probes).toBe(asked)
  expect(liveUsbSn()).toBeNull()

  kit.error = undefined
  // Focus alone wouldn't probe: the blur first marks the window as away.
  window.dispatchEvent(new Event('blur'))
  window.dispatchEvent(new Event('focus'))
  await vi.advanceTimersByTimeAsync(0)
  expect(liveUsbSn()).toBe('A')
})

test('a kit that gives no answer in time stays what it was, and is asked as long as a dialog waits for it', async () => {
  await watchKit()
  answer = async () => ({ ok: false, exist: false, sn: '', timedOut: true, error: 'timeout' })
  hotplug({ kind: 'changed', source: 'test' })
  await vi.advanceTimersByTimeAsync(60_000)
  expect(liveUsbSn()).toBe('A')

  const stopWaiting = awaitKit()
  // The retries are already spent here, so just the waiting dialog keeps the probes going, 2000 ms
  // apart.
  await vi.advanceTimersByTimeAsync(60_000)
  answer = async () => ({ ok: true, exist: true, sn: 'B' })
  await vi.advanceTimersByTimeAsync(2000)
  expect(liveUsbSn()).toBe('B')
  // The count of waiting dialogs belongs to the module, and switching the controller off doesn't
  // lower it.
  stopWaiting()
})

test('an answer that comes after the user has signed out changes nothing', async () => {
  let reply = (_reply: PresenceProbeReply) => {}
  answer = () => new Promise(resolve => (reply = resolve))
  setUsbPresenceEnabled(true)
  setUsbPresenceEnabled(false)
  // `reply` is set by now, since the first probe asks the kit synchronously while the watch is
  // switched on.
  reply({ ok: true, exist: true, sn: 'A' })
  await vi.advanceTimersByTimeAsync(10_000)
  expect(liveUsbSn()).toBeNull()
  expect(kit.probes).toBe(1)
})

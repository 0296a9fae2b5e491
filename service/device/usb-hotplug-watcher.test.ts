import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { UsbHotplugEvent } from '#contract/usb'
import { createHotplugDebouncer } from './usb-hotplug-watcher'

const ARRIVAL = 0x8000
const REMOVED = 0x8004
const CHANGED = 0x0007

beforeEach(() => void vi.useFakeTimers({ now: 1_000_000 }))
afterEach(() => void vi.useRealTimers())

function listen() {
  const events: (UsbHotplugEvent & { at: number })[] = []
  const begun = Date.now()
  const debouncer = createHotplugDebouncer(event => events.push({ ...event, at: Date.now() - begun }))
  return { events, debouncer }
}

test.each([
  [[ARRIVAL], { kind: 'attach', wParam: 32768, wParamHex: '0x8000' }],
  [[REMOVED, REMOVED], { kind: 'detach', wParam: 32772, wParamHex: '0x8004' }],
  [[ARRIVAL, REMOVED], { kind: 'changed', wParam: 32772, wParamHex: '0x8004' }],
])('messages %j become one event after a quiet moment', (codes, expected) => {
  const { events, debouncer } = listen()
  for (const code of codes) debouncer.add(code)
  debouncer.add(0x8001) // says nothing about coming or going
  vi.advanceTimersByTime(5000)
  expect(events).toEqual([{ source: 'wm-devicechange', at: 800, ...expected }])
})

test('endless messages become events at intervals', () => {
  const { events, debouncer } = listen()
  for (let message = 0; message < 40; message++) {
    debouncer.add(CHANGED)
    vi.advanceTimersByTime(300)
  }
  const times = events.map(({ at }) => at)
  expect(times[0]).toBe(2700)
  expect(times.length).toBeGreaterThan(2)
  for (const [index, at] of times.slice(1).entries())
    expect(at - (times[index] ?? 0)).toBeGreaterThanOrEqual(1200)
})

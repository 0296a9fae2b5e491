import { expect, test, vi } from 'vitest'
import '../base/cloud/fake-page'
import { isDeviceOnline, resolveLiveUsbSnCommit } from './live-usb-sn'

const empty = { ready: true, exist: false, sn: '' } as const

test.each([
  ['a kit that was never seen', { ...empty, sn: ' A ' }, null, 'sticky', 'A'],
  ['another kit in its place', { ...empty, sn: 'B' }, 'A', 'sticky', 'B'],
  ['nothing, in a late probe', empty, 'A', 'confirm', ''],
  ['nothing, in an early probe', empty, 'A', 'sticky', 'sticky-offline'],
  ['nothing, before any kit was seen', empty, null, 'confirm', 'pending-enumeration'],
  ['a page without access to the kit', { ready: false }, 'A', 'confirm', 'not-ready'],
] as const)('reading %s', (_name, probe, currentLiveUsbSn, clearPolicy, outcome) => {
  const commit = resolveLiveUsbSnCommit({ probe, currentLiveUsbSn, clearPolicy })
  expect(commit.committed ? commit.sn : commit.reason).toBe(outcome)
})

test.each([
  ['not probed yet, online in the cloud', null, { deviceId: 'A', online: 1 }, true],
  ['not probed yet, offline in the cloud', null, { deviceId: 'A', status: { state: 0 } }, false],
  ['no kit, though online in the cloud', '', { deviceId: 'A', online: 1 }, false],
  ['this kit', 'A', { deviceId: 'id', deviceSn: 'A', online: 0 }, true],
  ['another kit', 'B', { deviceId: 'B', deviceSn: 'A', online: 1 }, false],
])('whether a kit is online when USB shows: %s', (_name, liveUsbSn, device, online) => {
  vi.spyOn(console, 'info').mockReturnValue()
  expect(isDeviceOnline(device, liveUsbSn)).toBe(online)
})

/*
 * Checks that `showKitCamera` works when rebuilt from its own text, without its module's scope.
 */
import { runInThisContext } from 'node:vm'
import { expect, test, vi } from 'vitest'
import { showKitCamera } from './native'

test('a page sees the kit’s camera beside real ones, and no longer once the kit is pulled out', async () => {
  const webcam = { kind: 'videoinput', label: 'Webcam' }
  const kits = [{ kind: 'videoinput', label: 'Meeting camera kit' }] as MediaDeviceInfo[]
  const mediaDevices = { enumerateDevices: async () => [webcam] }
  // This comes before the copy runs, since `showKitCamera` reads `navigator.mediaDevices` at once.
  vi.stubGlobal('navigator', { mediaDevices })
  // Electron copies the function into the page as text.
  const copy = runInThisContext(`(${showKitCamera.toString()})`) as typeof showKitCamera
  copy(() => kits)
  expect(await mediaDevices.enumerateDevices()).toEqual([webcam, ...kits])
  // Emptying the same array shows that the kits are listed afresh at each enumeration.
  kits.pop()
  expect(await mediaDevices.enumerateDevices()).toEqual([webcam])
})

import { expect, test } from 'vitest'
import { isMainWindowFullyOccludedForMeetingHudOverlay as isOccluded } from './main-window-occlusion'
import type { NativeWindow } from './windows-foreground'

const MAIN = 7
const OTHER_PROGRAM = -1

const windowWith = (state: { minimized?: boolean; focused?: boolean; visible?: boolean } = {}) => ({
  isDestroyed: () => false,
  isMinimized: () => state.minimized ?? false,
  isFocused: () => state.focused ?? false,
  isVisible: () => state.visible ?? true,
  getNativeWindowHandle: () => Buffer.from([MAIN, 0, 0, 0, 0, 0, 0, 0]),
})

const native = (window: Partial<NativeWindow>, width = 1000): NativeWindow => ({
  handle: 8,
  processId: OTHER_PROGRAM,
  isVisible: true,
  rect: { left: 0, top: 0, right: width, bottom: 500 },
  ...window,
})

test.each<[string, boolean, NativeWindow, overlay?: ReturnType<typeof windowWith>]>([
  ['92 % behind another program', true, native({}, 920)],
  ['a little less', false, native({}, 919)],
  ['behind a window that nobody sees', false, native({ isVisible: false })],
  ['in the foreground itself', false, native({ handle: MAIN, processId: process.pid })],
  ['behind a dialog of its own', false, native({ processId: process.pid }), windowWith({ visible: false })],
  ['behind a dialog, with the floating window up', true, native({ processId: process.pid }), windowWith()],
])('on Windows, %s: %s', (_where, occluded, foreground, overlay) => {
  const windows = {
    find: () => native({ handle: MAIN, processId: process.pid }),
    foreground: () => foreground,
  }
  expect(isOccluded(windowWith(), overlay ? [overlay] : [], 'win32', () => windows)).toBe(occluded)
})

test.each([
  ['minimised', false, windowWith({ minimized: true, visible: false }), windowWith({ focused: true })],
  ['visible, with the floating window in use', true, windowWith(), windowWith({ focused: true })],
  ['hidden', true, windowWith({ visible: false }), windowWith()],
  ['visible', false, windowWith(), windowWith()],
])('on macOS, %s: %s', (_state, occluded, main, overlay) =>
  expect(isOccluded(main, [overlay], 'darwin')).toBe(occluded),
)

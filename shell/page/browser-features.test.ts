/*
 * Checks, per platform, which key strokes `isBrowserKey` claims for the shell and which it leaves
 * to the page or the system.
 */
import { expect, test } from 'vitest'
import { isBrowserKey } from './browser-features'

test.each<[platform: string, keys: object, isHeldBack: boolean, effect: string]>([
  ['linux', { key: 'f', ctrlKey: true }, true, 'searches the page'],
  ['linux', { key: 'c', ctrlKey: true }, false, 'copies'],
  ['darwin', { key: 'f', metaKey: true }, true, 'searches the page'],
  ['darwin', { key: 'f', ctrlKey: true }, false, 'moves the caret'],
  ['darwin', { key: 'h', metaKey: true }, false, 'hides the application'],
])('on %s %j is held back: %s, since it %s', (platform, keys, isHeldBack) => {
  // A row names only the keys that are down, and these defaults leave the others up.
  const none = { key: '', ctrlKey: false, metaKey: false, altKey: false, shiftKey: false }
  expect(isBrowserKey({ ...none, ...keys }, platform)).toBe(isHeldBack)
})

import { expect, test } from 'vitest'
import { shouldBlockBrowserLikeShortcut } from './browser-like-shortcuts'

const press = (keys: string, type = 'keyDown') => {
  const held = keys.split(' ')
  const key = held.pop() ?? ''
  const has = (modifier: string) => held.includes(modifier)
  return {
    type,
    key,
    code: key,
    control: has('Ctrl'),
    meta: has('Cmd'),
    shift: has('Shift'),
    alt: has('Alt'),
  } as const
}

test.each([
  ['Shift F5', 'linux', true],
  ['F12', 'linux', true],
  ['Ctrl Shift R', 'linux', true],
  ['Ctrl r', 'darwin', true],
  ['Ctrl +', 'win32', true],
  ['Ctrl p', 'linux', true],
  ['Ctrl p', 'darwin', false],
  ['Cmd p', 'darwin', true],
  ['Ctrl Shift I', 'win32', true],
  ['Cmd Alt i', 'darwin', true],
  ['Alt ArrowLeft', 'linux', true],
  ['Alt ArrowLeft', 'darwin', false],
  ['Cmd w', 'darwin', false],
  ['Ctrl w', 'win32', true],
  ['ArrowLeft', 'linux', false],
  ['Ctrl c', 'linux', false],
  ['Ctrl Control', 'linux', false],
  ['r', 'linux', false],
] as const)('%s on %s is kept from the page: %s', (keys, platform, blocked) =>
  expect(shouldBlockBrowserLikeShortcut(press(keys), platform)).toBe(blocked),
)

test('a key that the page never saw go down is not seen coming up either', () => {
  expect(shouldBlockBrowserLikeShortcut(press('F5', 'keyUp'))).toBe(true)
  expect(shouldBlockBrowserLikeShortcut(press('Ctrl r', 'keyUp'))).toBe(true)
  expect(shouldBlockBrowserLikeShortcut(press('F12', 'keyUp'))).toBe(false)
})

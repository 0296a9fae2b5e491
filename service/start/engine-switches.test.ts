import { app } from 'electron'
import { expect, test } from 'vitest'
import { findKeyringOnEveryLinuxDesktop } from './engine-switches'

test.each([
  ['win32', {}, ''],
  ['linux', { XDG_CURRENT_DESKTOP: 'KDE' }, ''],
  ['linux', { DESKTOP_SESSION: 'plasmawayland' }, ''],
  ['linux', { XDG_CURRENT_DESKTOP: 'sway' }, 'gnome-libsecret'],
] as const)('on %s with %o the engine is told of the keyring "%s"', (platform, env, keyring) => {
  findKeyringOnEveryLinuxDesktop({ platform, env })
  expect(app.commandLine.getSwitchValue('password-store')).toBe(keyring)
})

test('the user’s own choice holds', () => {
  app.commandLine.appendSwitch('password-store', 'basic')
  findKeyringOnEveryLinuxDesktop({ platform: 'linux', env: {} })
  expect(app.commandLine.getSwitchValue('password-store')).toBe('basic')
})

import { execFileSync } from 'node:child_process'
import {
  existsSync,
  lstatSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs'
import { readdir } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { describe, expect, test, vi } from 'vitest'
import { setSetting } from '../core/settings'
import {
  applyLaunchAtStartupSetting,
  syncLaunchAtStartupSettingFromStore,
  type LoginSurroundings,
} from './launch-at-startup'
import { useTestFolder } from '../core/test-folder'

const installed: LoginSurroundings = {
  platform: 'linux',
  isPackaged: true,
  home: '',
  executable: '/opt/kelvane',
  launchArguments: ['--hidden'],
  appImage: undefined,
  loginItem: () => ({}),
  setLoginItem: () => {},
}
vi.stubEnv('XDG_CONFIG_HOME', mkdtempSync(join(tmpdir(), 'login-')))
const development = { ...installed, isPackaged: false }

describe('on Linux', () => {
  const home = useTestFolder()
  const autostart = () => home.at('.config/autostart')

  test('an entry starts the program at login until the setting is off again', async () => {
    await applyLaunchAtStartupSetting(true, { ...installed, home: home.at() })
    expect(readFileSync(join(autostart(), 'volmerin.desktop'), 'utf8')).toBe(`[Desktop Entry]
Type=Application
Version=1.0
Name=Kelvane
Comment=Kelvane - AI Assistant
Exec=/opt/kelvane
Terminal=false
Categories=Utility;
X-GNOME-Autostart-enabled=true
`)
    await applyLaunchAtStartupSetting(false, { ...installed, home: home.at() })
    expect(await readdir(autostart())).toEqual([])
  })

  test.each([
    ['a path with a space', { ...installed, executable: '/opt/my apps/kelvane' }, '"/opt/my apps/kelvane"'],
    ['a path with a dollar sign', { ...installed, executable: '/opt/$x' }, '"/opt/\\$x"'],
    ['an AppImage', { ...installed, appImage: '/home/a/Kelvane.AppImage' }, '/home/a/Kelvane.AppImage'],
    [
      'a development run',
      { ...development, launchArguments: ['main.js', '', "it's"] },
      '/opt/kelvane main.js "it\'s"',
    ],
  ])('%s is started by a command that works at the next login', async (_case, surroundings, command) => {
    await applyLaunchAtStartupSetting(true, { ...surroundings, home: home.at() })
    expect(readFileSync(join(autostart(), 'volmerin.desktop'), 'utf8')).toContain(`\nExec=${command}\n`)
  })

  test.skipIf(process.platform === 'win32').each<[string, (path: string) => void, boolean]>([
    ['a pipe, which nobody may ever read', path => execFileSync('mkfifo', [path]), false],
    ['a link to a drive that isn’t mounted', path => symlinkSync('/unmounted/login.desktop', path), false],
    ['a link to a file of the user’s', path => symlinkSync(home.at('login.desktop'), path), true],
  ])('%s stays in the place of the entry', async (_what, make, isWritten) => {
    mkdirSync(autostart(), { recursive: true })
    const path = join(autostart(), 'volmerin.desktop')
    make(path)
    const { ino } = lstatSync(path)
    await setSetting('launchAtStartup', true)
    await syncLaunchAtStartupSettingFromStore({ ...installed, home: home.at() })
    expect(lstatSync(path)).toMatchObject({ ino })
    expect(existsSync(home.at('login.desktop'))).toBe(isWritten)
  })

  test('an entry that the user has switched off in the desktop’s settings stays off', async () => {
    await setSetting('launchAtStartup', true)
    const surroundings = { ...installed, home: home.at() }
    await syncLaunchAtStartupSettingFromStore(surroundings)
    const path = join(autostart(), 'volmerin.desktop')
    const switchedOff = readFileSync(path, 'utf8').replace('enabled=true', 'enabled=false')
    writeFileSync(path, switchedOff)
    await syncLaunchAtStartupSettingFromStore(surroundings)
    expect(readFileSync(path, 'utf8')).toBe(switchedOff)
  })

  test('a home folder that refuses the entry causes no error', async () => {
    await expect(applyLaunchAtStartupSetting(true, { ...installed, home: '/dev/null' })).resolves.toBe(
      undefined,
    )
  })
})

test.each(['win32', 'darwin'] as const)('%s keeps its own login item', async platform => {
  const setLoginItem = vi.fn<LoginSurroundings['setLoginItem']>()
  await applyLaunchAtStartupSetting(true, { ...installed, platform, setLoginItem })
  expect(setLoginItem).toHaveBeenCalledWith({ openAtLogin: true })
  await applyLaunchAtStartupSetting(true, { ...development, platform, setLoginItem })
  expect(setLoginItem).toHaveBeenCalledOnce()
})

test.each<[string, NodeJS.Platform, ReturnType<LoginSurroundings['loginItem']>, boolean]>([
  ['an entry on Windows, switched off or not', 'win32', { openAtLogin: true }, false],
  [
    'an item that is switched off on macOS',
    'darwin',
    { openAtLogin: false, status: 'requires-approval' },
    false,
  ],
  ['a missing entry', 'win32', { openAtLogin: false }, true],
])('with the setting on, a start finds %s', async (_case, platform, item, isSet) => {
  await setSetting('launchAtStartup', true)
  const setLoginItem = vi.fn<LoginSurroundings['setLoginItem']>()
  await syncLaunchAtStartupSettingFromStore({ ...installed, platform, setLoginItem, loginItem: () => item })
  expect(setLoginItem.mock.calls).toEqual(isSet ? [[{ openAtLogin: true }]] : [])
})

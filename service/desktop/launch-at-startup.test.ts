import { mkdtempSync, readFileSync } from 'node:fs'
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
  opensAtLogin: () => false,
  setLoginItem: () => {},
}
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

test('a start of the application leaves a login item that agrees with the setting', async () => {
  vi.stubEnv('XDG_CONFIG_HOME', mkdtempSync(join(tmpdir(), 'login-')))
  await setSetting('launchAtStartup', true)
  const setLoginItem = vi.fn<LoginSurroundings['setLoginItem']>()
  const windows: LoginSurroundings = { ...installed, platform: 'win32', setLoginItem }
  await syncLaunchAtStartupSettingFromStore({ ...windows, opensAtLogin: () => true })
  expect(setLoginItem).not.toHaveBeenCalled()
  await syncLaunchAtStartupSettingFromStore(windows)
  expect(setLoginItem).toHaveBeenCalledWith({ openAtLogin: true })
})

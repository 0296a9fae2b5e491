import { app, type BrowserWindow } from 'electron'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeEach, expect, test, vi } from 'vitest'
import { clickTray, clickTrayItem, trayState } from '../../shell/tray'
import { setSettings } from '../core/settings'
import { createTray, destroyTray, ensureTray, hasTray, recreateTray, setTrayLanguage } from './tray'

const folder = mkdtempSync(join(tmpdir(), 'tray-'))
vi.stubEnv('XDG_CONFIG_HOME', folder)
afterAll(() => rmSync(folder, { recursive: true }))

/** A window that notes what is done to it and what its page is told. */
function fakeWindow(state: { visible?: boolean; minimized?: boolean; destroyed?: boolean } = {}) {
  const done: string[] = []
  const window = {
    isDestroyed: () => state.destroyed ?? false,
    isVisible: () => state.visible ?? false,
    isMinimized: () => state.minimized ?? false,
    show: () => {
      state.visible = true
      done.push('show')
    },
    hide: () => {
      state.visible = false
      done.push('hide')
    },
    restore: () => {
      state.minimized = false
      done.push('restore')
    },
    focus: () => void done.push('focus'),
    webContents: { send: (...message: string[]) => void done.push(message.join(' ')) },
  }
  return { window: window as unknown as BrowserWindow, done, state }
}

beforeEach(async () => {
  destroyTray()
  await setSettings({ language: 'en', languageManuallySet: true })
  setTrayLanguage('en')
})

test('a click hides the window, and the next one brings it back', () => {
  const { window, done } = fakeWindow({ visible: true })
  createTray(window)
  clickTray()
  expect(done.splice(0)).toEqual(['hide'])
  clickTray()
  expect(done).toEqual(['show', 'focus'])
})

test('a click brings a minimised window back', () => {
  const { window, done } = fakeWindow({ visible: true, minimized: true })
  createTray(window)
  clickTray()
  expect(done).toEqual(['restore', 'show', 'focus'])
})

test.each([
  ['Show Kelvane', ['show', 'focus']],
  ['Quick Actions > Open Settings', ['show', 'focus', 'navigate /settings']],
  ['Check for Updates...', ['show', 'focus', 'update:check']],
])('%s', (item, expected) => {
  const { window, done, state } = fakeWindow()
  createTray(window)
  clickTrayItem(item)
  expect(done.splice(0)).toEqual(expected)
  state.destroyed = true
  clickTrayItem(item)
  expect(done).toEqual([])
})

test('Quit asks the application to quit', () => {
  const beforeQuit = vi.fn<(event: Electron.Event) => void>(event => event.preventDefault())
  app.once('before-quit', beforeQuit)
  createTray(fakeWindow().window)
  clickTrayItem('Quit Kelvane')
  expect(beforeQuit).toHaveBeenCalled()
})

test('there is one tray icon, which belongs to the latest window', () => {
  const first = fakeWindow({ visible: true })
  const second = fakeWindow({ visible: true })
  const icon = createTray(first.window)
  expect(createTray(second.window)).toBe(icon)
  expect(ensureTray(second.window)).toBe(true)
  clickTray()
  expect([first.done, second.done]).toEqual([[], ['hide']])

  expect(recreateTray(first.window)).toBe(true)
  expect(createTray(first.window)).not.toBe(icon)
  destroyTray()
  expect(trayState()).toBeNull()
})

test('on macOS the icon stays, since a new one would stand in another place', () => {
  const { window } = fakeWindow()
  const icon = createTray(window)
  const platform = vi.spyOn(process, 'platform', 'get').mockReturnValue('darwin')
  expect(recreateTray(window)).toBe(true)
  platform.mockRestore()
  expect(createTray(window)).toBe(icon)
})

test('a destroyed window neither makes an icon nor takes one away', () => {
  const gone = fakeWindow({ destroyed: true }).window
  expect([ensureTray(gone), recreateTray(gone), hasTray()]).toEqual([false, false, false])
  createTray(fakeWindow().window)
  expect([ensureTray(gone), recreateTray(gone), hasTray()]).toEqual([true, false, true])
})

test('the texts follow the language: at first the user’s choice, without one the system’s', async () => {
  await setSettings({ language: 'fr', languageManuallySet: false })
  vi.stubEnv('LANGUAGE', 'de')
  createTray(fakeWindow().window)
  await vi.waitFor(() => expect(trayState()?.tooltip).toBe('Kelvane - KI-Assistent'))
  await setSettings({ languageManuallySet: true })
  recreateTray(fakeWindow().window)
  createTray(fakeWindow().window)
  await vi.waitFor(() => expect(trayState()?.tooltip).toBe('Kelvane - Assistant IA'))
  setTrayLanguage('zh_TW')
  expect(trayState()?.items.map(item => item.path)).toEqual([
    '显示 Kelvane',
    '快捷操作 > 打开设置',
    '检查更新...',
    '退出 Kelvane',
  ])
  setTrayLanguage('pt-BR')
  expect(trayState()?.tooltip).toBe('Kelvane - AI Assistant')
})

import { app, BrowserWindow, Menu } from 'electron'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { clickMenuItem, menuState, pressMenuKeys } from '../../shell/menu'
import { SERVICE_TEXTS } from '../texts/service-texts'
import { menuTemplate, setMenuLanguage } from './menu'

/** A window in front that notes what is done to it and what its page is told. */
function focusWindow(address = 'http://page/#/') {
  const done: string[] = []
  const state = { maximized: false, zoom: 1 }
  const window = {
    isDestroyed: () => false,
    isMaximized: () => state.maximized,
    maximize: () => void (state.maximized = true),
    unmaximize: () => void (state.maximized = false),
    minimize: () => void done.push('minimize'),
    close: () => void done.push('close'),
    webContents: {
      getURL: () => address,
      send: (...message: string[]) => void done.push(message.join(' ')),
      reload: () => void done.push('reload'),
      getZoomFactor: () => state.zoom,
      setZoomFactor: (factor: number) => void (state.zoom = factor),
    },
  }
  vi.spyOn(BrowserWindow, 'getFocusedWindow').mockReturnValue(window as unknown as BrowserWindow)
  return { done, state }
}

beforeEach(() => setMenuLanguage('en'))
afterEach(() => vi.restoreAllMocks())

describe('on Windows and Linux', () => {
  test.each([
    ['File > New Chat', 'navigate /chat?new'],
    ['Navigate > Dashboard', 'navigate /'],
    ['Navigate > Settings', 'navigate /settings'],
    ['View > Reload', 'reload'],
    ['Window > Minimize', 'minimize'],
    ['Window > Close', 'close'],
  ])('%s acts on the window in front: %s', (item, expected) => {
    const { done } = focusWindow()
    clickMenuItem(item)
    expect(done).toEqual([expected])
  })

  test('Maximize also restores', () => {
    const { state } = focusWindow()
    clickMenuItem('Window > Maximize')
    expect(state.maximized).toBe(true)
    clickMenuItem('Window > Maximize')
    expect(state.maximized).toBe(false)
  })

  test('the zoom stops exactly at its ends', () => {
    const { state } = focusWindow()
    state.zoom = 2.95
    clickMenuItem('View > Zoom In')
    clickMenuItem('View > Zoom In')
    expect(state.zoom).toBe(3)
    state.zoom = 0.3
    clickMenuItem('View > Zoom Out')
    expect(state.zoom).toBe(0.25)
    clickMenuItem('View > Reset Zoom')
    expect(state.zoom).toBe(1)
  })

  test('an item answers to its keys', () => {
    const { done } = focusWindow()
    const nothingHeld = { control: false, meta: false, alt: false, shift: false }
    expect(pressMenuKeys({ ...nothingHeld, control: true, key: 'n' })).toBe(true)
    expect(pressMenuKeys({ ...nothingHeld, key: 'n' })).toBe(false)
    expect(done).toEqual(['navigate /chat?new'])
  })

  test('the floating meeting window keeps its controls when a page is chosen', () => {
    const { done } = focusWindow('http://page/index.html#/meeting-hud')
    clickMenuItem('Navigate > Chat')
    expect(done).toEqual([])
  })

  test('nothing happens without a window in front', () => {
    vi.spyOn(BrowserWindow, 'getFocusedWindow').mockReturnValue(null)
    for (const item of ['Navigate > Chat', 'View > Zoom In', 'Window > Close'])
      expect(() => clickMenuItem(item)).not.toThrow()
  })

  test.each([
    ['ja', ['最小化', '最大化', '閉じる']],
    ['zh_CN', ['最小化', '最大化', '关闭']],
    ['de', ['Minimieren', 'Maximieren', 'Schließen']],
    ['', ['Minimize', 'Maximize', 'Close']],
  ])('the window commands in "%s"', async (language, labels) => {
    await setMenuLanguage(language)
    const commands = menuState().map(({ label }) => label)
    expect(commands.slice(-6, -3)).toEqual(labels)
  })
})

test('macOS has its preferences in the application menu and its own window commands', () => {
  const { done } = focusWindow()
  app.setName('Kelvane')
  Menu.setApplicationMenu(Menu.buildFromTemplate(menuTemplate(true, SERVICE_TEXTS.ja.menu)))
  clickMenuItem('Kelvane > 環境設定...')
  expect(done).toEqual(['navigate /settings'])
  expect(menuState().map(({ label }) => label)).not.toContain('閉じる')
})

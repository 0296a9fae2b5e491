import { app } from './app'
import { BrowserWindow } from './browser-window'
import { chooseFiles } from './choose-files'
import { answerDialog, answerNextDialog, nextDialog, shownDialogs } from './dialog'
import { changeKit, plugKit, unplugKit } from './kit'
import { clickMenuItem, menuState } from './menu'
import { hasDesktop, isDisplayKeptOn, openedOutside, powerMonitor } from './operating-system'
import { answerParent } from './process-calls'
import { clickTray, clickTrayItem, trayState } from './tray'

const isShown = (window: BrowserWindow) => window.isVisible() && !window.isMinimized()
const find = (id: number) => BrowserWindow.getAllWindows().find(window => window.id === id)

/** What a person does outside the application's pages, as commands for the terminal and for tests. */
export const commands = {
  state: () => ({
    tray: trayState(),
    menu: menuState(),
    dialogs: shownDialogs,
    openedOutside,
    isDisplayKeptOn: isDisplayKeptOn(),
    windows: BrowserWindow.getAllWindows().map(window => ({
      id: window.id,
      url: window.webContents.getURL(),
      bounds: window.getBounds(),
      visible: window.isVisible(),
      minimized: window.isMinimized(),
      maximized: window.isMaximized(),
      focused: window.isFocused(),
      alwaysOnTop: window.isAlwaysOnTop(),
    })),
  }),
  /** A picture of the focused window, as the Base64 of a PNG file. */
  async takePicture(): Promise<string> {
    const window = BrowserWindow.getFocusedWindow() ?? BrowserWindow.getAllWindows().find(isShown)
    if (!window) throw new Error('No window is shown')
    return (await window.webContents.command<{ data: string }>('Page.captureScreenshot')).data
  },
  clickTray,
  clickTrayItem,
  clickMenuItem(path: string) {
    // On a screen the terminal has the focus now, and most items act on the window that has it.
    if (hasDesktop && !BrowserWindow.getFocusedWindow()) BrowserWindow.getAllWindows().find(isShown)?.focus()
    clickMenuItem(path)
  },
  answerNextDialog,
  nextDialog,
  answerDialog,
  chooseFiles,
  closeWindow: (id: number) => find(id)?.close(),
  /** Windows shuts down, or signs its user out. */
  endDesktopSession: () => {
    for (const window of BrowserWindow.getAllWindows()) window.emit('session-end')
  },
  restoreWindow: (id: number) => find(id)?.restore(),
  /** Brings a full-screen window back from the taskbar, for which Electron sends no "restore" on Windows. */
  restoreFullScreenWindow(id: number) {
    find(id)?.maximize()
    find(id)?.emit('enter-full-screen')
  },
  moveWindow: (id: number, x: number, y: number) => find(id)?.setBounds({ x, y }),
  power: (event: 'resume' | 'suspend' | 'lock-screen' | 'unlock-screen') => powerMonitor.emit(event),
  plugKit,
  unplugKit,
  changeKit,
  quit: () => app.quit(),
}

export type Commands = typeof commands

/** Runs the commands of the parent process (`npm start` or a test), and quits when the parent is gone. */
export function obeyParent(): void {
  answerParent(commands)
  process.once('disconnect', () => app.quit())
  if (!process.connected) app.quit() // the parent was gone before we could listen
  process.channel?.unref()
}

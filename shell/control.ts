import { app } from './app'
import { BrowserWindow } from './browser-window'
import { answerNextDialog, shownDialogs } from './dialog'
import { clickMenuItem, menuState } from './menu'
import { openedOutside, powerMonitor } from './operating-system'
import { clickTray, clickTrayItem, trayState } from './tray'

/** What a person does outside the application's pages, as commands for the terminal and for tests. */
export const commands = {
  state: () => ({
    tray: trayState(),
    menu: menuState(),
    dialogs: shownDialogs,
    openedOutside,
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
  clickTray,
  clickTrayItem,
  clickMenuItem,
  answerNextDialog,
  closeWindow: (id: number) =>
    BrowserWindow.getAllWindows()
      .find(window => window.id === id)
      ?.close(),
  power: (event: 'resume' | 'suspend' | 'lock-screen' | 'unlock-screen') => powerMonitor.emit(event),
  quit: () => app.quit(),
}

export type Commands = typeof commands
export type ShellState = ReturnType<Commands['state']>

/** A parent that has a message channel to this process may give the same commands as the terminal. */
export function obeyParent(): void {
  process.on('message', ({ id, command, args }: { id: number; command: keyof Commands; args: unknown[] }) => {
    Promise.resolve()
      .then(() => (commands[command] as (...args: unknown[]) => unknown)(...args))
      .then(
        result => process.send?.({ id, result }),
        (error: unknown) => process.send?.({ id, error: String(error) }),
      )
  })
  process.channel?.unref()
}

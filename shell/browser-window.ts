import type { BrowserWindow as ElectronWindow, BrowserWindowConstructorOptions, Rectangle } from 'electron'
import { EventEmitter } from 'node:events'
import { app, isQuitting, lifetime } from './app'
import { newTarget, type Target } from './browser'
import { ipcMain } from './ipc-main'
import { hasDesktop, screen } from './operating-system'
import { ShellWebContents } from './web-contents'
import { eventOfChange, stateAfterReport, type WindowState } from './window-state'

const windows: BrowserWindow[] = []
let focused: BrowserWindow | undefined

type Used =
  | 'close'
  | 'destroy'
  | 'focus'
  | 'getBounds'
  | 'getSize'
  | 'hide'
  | 'isAlwaysOnTop'
  | 'isDestroyed'
  | 'isFocused'
  | 'isFullScreen'
  | 'isMaximized'
  | 'isMinimized'
  | 'isVisible'
  | 'loadURL'
  | 'maximize'
  | 'minimize'
  | 'restore'
  | 'setAlwaysOnTop'
  | 'setBounds'
  | 'setContentSize'
  | 'show'
  | 'unmaximize'

interface ReportedBounds {
  left: number
  top: number
  windowState: 'normal' | 'minimized' | 'maximized'
}

/**
 * A window of Chromium with the behaviour of Electron's. With a display the window manager decides whether it is
 * minimised or maximised, and Chromium tells; without one, what the application wants happens at once.
 */
export class BrowserWindow extends EventEmitter implements Pick<ElectronWindow, Used> {
  readonly id: number
  readonly webContents: ShellWebContents
  private readonly target: Promise<Target>
  private bounds: Rectangle
  private state: WindowState
  private onTop: boolean
  private destroyed = false

  constructor(options: BrowserWindowConstructorOptions = {}) {
    super()
    const { width = 800, height = 600, show = true, alwaysOnTop = false } = options
    this.bounds = { x: 0, y: 0, width, height }
    if (hasDesktop) {
      // In the middle, as in Electron.
      const { workArea } = screen.getPrimaryDisplay()
      this.bounds.x = workArea.x + (workArea.width - width) / 2
      this.bounds.y = workArea.y + (workArea.height - height) / 2
    }
    this.state = show ? 'normal' : 'new'
    this.onTop = alwaysOnTop
    const opener = windows[0]?.target
    this.target = Promise.resolve(opener).then(newTarget)
    this.webContents = new ShellWebContents(
      this.target,
      options.webPreferences?.preload,
      options.backgroundColor,
    )
    this.id = this.webContents.id
    this.webContents.once('dom-ready', () => this.emit('ready-to-show'))
    if (hasDesktop) this.webContents.on('did-finish-load', () => this.watchFrameClose())
    this.webContents.on('shell-dialog', (dialog: { type: string }) => this.answerDialog(dialog.type))
    windows.push(this)
    this.applyPlace()
    this.applySize()
  }

  static getAllWindows = (): BrowserWindow[] => [...windows]
  static getFocusedWindow = (): BrowserWindow | null => focused ?? null

  loadURL = (address: string): Promise<void> => this.webContents.loadURL(address)

  isDestroyed = (): boolean => this.destroyed
  isVisible = (): boolean => this.state !== 'new' && this.state !== 'hidden'
  isFocused = (): boolean => focused === this
  isFullScreen = (): boolean => false
  isMinimized = (): boolean => this.state === 'minimized'
  isMaximized = (): boolean => this.state === 'maximized'
  isAlwaysOnTop = (): boolean => this.onTop
  getBounds = (): Rectangle => ({ ...this.bounds })
  getSize = (): number[] => [this.bounds.width, this.bounds.height]

  setAlwaysOnTop(flag: boolean): void {
    this.onTop = flag
  }

  setBounds(bounds: Partial<Rectangle>): void {
    const before = this.bounds
    this.bounds = { ...before, ...bounds }
    // An unchanged place isn't sent again: the user may have moved the window, and Chromium not told it yet.
    if (before.x !== this.bounds.x || before.y !== this.bounds.y) {
      this.applyPlace()
      this.emit('move')
    }
    if (before.width !== this.bounds.width || before.height !== this.bounds.height) {
      this.applySize()
      this.emit('resize')
    }
  }

  /** The application's windows have no frame, so a window is as large as its content. */
  setContentSize(width: number, height: number): void {
    this.setBounds({ width, height })
  }

  show(): void {
    if (!this.isVisible()) {
      if (!hasDesktop) this.inWindow({ windowState: 'normal' })
      this.become('normal')
    }
    this.focus()
  }

  hide(): void {
    if (!this.isVisible()) return
    this.inWindow({ windowState: 'minimized' })
    this.become('hidden')
  }

  /** With a display this also brings back a hidden or minimised window, maximised if it was. */
  focus(): void {
    if (!this.isVisible()) return
    this.inPage('Page.bringToFront')
    this.gainFocus()
  }

  private gainFocus(): void {
    if (focused === this) return
    focused?.blur()
    focused = this
    this.emit('focus')
    app.emit('browser-window-focus', {}, this)
  }

  blur(): void {
    if (focused !== this) return
    focused = undefined
    this.emit('blur')
    app.emit('browser-window-blur', {}, this)
  }

  minimize(): void {
    this.ask('minimized')
  }

  restore(): void {
    if (hasDesktop && this.isMinimized()) this.focus()
    else this.ask('normal')
  }

  maximize(): void {
    this.ask('maximized')
  }

  unmaximize(): void {
    if (this.state === 'maximized') this.ask('normal')
  }

  close(): void {
    if (!this.destroyed && this.agreesToClose()) this.destroy()
  }

  destroy(): void {
    if (this.destroyed) return
    this.destroyed = true
    this.blur()
    this.inPage('Page.close')
    this.webContents.destroy()
    windows.splice(windows.indexOf(this), 1)
    this.emit('closed')
    if (windows.length === 0 && !isQuitting()) app.emit('window-all-closed')
  }

  private agreesToClose(): boolean {
    let prevented = false
    this.emit('close', { preventDefault: () => (prevented = true) })
    return !prevented
  }

  /** Asks for a state. The window manager grants it, and `follow` hears of it; without a display it is granted at once. */
  private ask(windowState: 'normal' | 'minimized' | 'maximized'): void {
    if (this.destroyed || this.state === windowState) return
    this.inWindow({ windowState })
    if (!hasDesktop) this.become(windowState)
  }

  private become(state: WindowState): void {
    const event = eventOfChange(this.state, state)
    if (!event) return
    this.state = state
    if (state === 'hidden' || state === 'minimized') this.blur()
    this.emit(event)
  }

  /** Takes over what has become of the window on the screen, by its frame, the taskbar or other windows. */
  async follow(hasFocus: boolean): Promise<void> {
    const { bounds } = await this.webContents.command<{ bounds: ReportedBounds }>(
      'Browser.getWindowForTarget',
    )
    if (this.destroyed || this.state === 'new') return
    const wasAway = this.state === 'hidden' || this.state === 'minimized'
    this.become(stateAfterReport(this.state, bounds.windowState))
    if (hasFocus) this.gainFocus()
    // Some window managers bring a window back from the taskbar without telling it that the keyboard is its own.
    else if (wasAway && bounds.windowState !== 'minimized') this.focus()
    else this.blur()
    const { x, y } = this.bounds
    if (x === bounds.left && y === bounds.top) return
    this.bounds = { ...this.bounds, x: bounds.left, y: bounds.top }
    this.emit('move')
  }

  private applyPlace(): void {
    this.inWindow({ left: Math.round(this.bounds.x), top: Math.round(this.bounds.y) })
  }

  private applySize(): void {
    const { width, height } = this.bounds
    this.inPage('Browser.setContentsSize', { width: Math.round(width), height: Math.round(height) })
  }

  private inWindow(bounds: object): void {
    this.inPage('Browser.setWindowBounds', { bounds })
  }

  /** Sends Chromium a command for this window. Its failure means nothing when the window has closed meanwhile. */
  private inPage(method: string, params: object = {}): void {
    const send = async () => {
      if (!method.startsWith('Browser.')) return this.webContents.command(method, params)
      const { windowId } = await this.webContents.command<{ windowId: number }>('Browser.getWindowForTarget')
      return this.webContents.command(method, { windowId, ...params })
    }
    send().catch((error: unknown) => {
      if (!this.destroyed) console.error(`${method} failed:`, error)
    })
  }

  /**
   * The close button of Chromium's window frame doesn't ask the service process. A page that objects to being left
   * makes Chromium open a dialog, and `answerDialog` decides.
   */
  private watchFrameClose(): void {
    const ask = `{
      let leaving = false
      navigation.addEventListener('navigate', event => { leaving ||= !event.destination.sameDocument })
      addEventListener('beforeunload', event => { if (!leaving) event.preventDefault() })
    }`
    this.webContents.executeJavaScript(ask, true).catch(() => undefined) // the page has already been left
  }

  private answerDialog(type: string): void {
    const accept =
      type !== 'beforeunload' || this.destroyed || this.webContents.isLeaving() || this.agreesToClose()
    this.inPage('Page.handleJavaScriptDialog', { accept })
    if (accept && type === 'beforeunload' && !this.webContents.isLeaving()) this.destroy()
  }
}

ipcMain.handle('windowChanged', ({ sender }, hasFocus) =>
  windows.find(window => (window.webContents as unknown) === sender)?.follow(Boolean(hasFocus)),
)

lifetime.closeWindows = () => {
  for (const window of [...windows]) window.close()
  return windows.length === 0
}

lifetime.destroyWindows = () => {
  for (const window of [...windows]) window.destroy()
}

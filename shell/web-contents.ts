import type { IpcMainInvokeEvent, WebContents } from 'electron'
import { randomBytes } from 'node:crypto'
import { EventEmitter } from 'node:events'
import { readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import type { WebSocket } from 'ws'
import { app } from './app'
import { browser, type Target } from './browser'
import type { Chromium } from './chromium'
import { dialog } from './dialog'
import { answerRequest, ipcMain } from './ipc-main'
import { pressMenuKeys } from './menu'
import { NativeCalls } from './native-calls'
import { hasDesktop } from './operating-system'
import type { PageSettings } from './page/connect'
import { judgeRequests, stoppedRequests } from './page-requests'
import { doors } from './page-server'
import { browserAddress } from './protocol'
import { permissionAnswers } from './session'
import { decode, encode } from './wire'

type WindowOpenHandler = Parameters<WebContents['setWindowOpenHandler']>[0]

let lastId = 0

const pages = new Set<ShellWebContents>()
/** Of all pages: as in Electron, those of one site are enlarged together. */
let zoomFactor = 1

/** The page of one window: what it shows, what it may do, and the service process's talk with it. */
export class ShellWebContents
  extends EventEmitter
  implements
    Pick<
      WebContents,
      | 'getURL'
      | 'send'
      | 'loadURL'
      | 'reload'
      | 'reloadIgnoringCache'
      | 'isDestroyed'
      | 'isDevToolsOpened'
      | 'openDevTools'
      | 'closeDevTools'
      | 'toggleDevTools'
      | 'getZoomFactor'
      | 'setZoomFactor'
      | 'setWindowOpenHandler'
      | 'setBackgroundThrottling'
      | 'executeJavaScript'
      | 'focus'
    >
{
  readonly id = ++lastId
  readonly devToolsWebContents = null
  private readonly secret = randomBytes(24).toString('hex')
  private readonly native = new NativeCalls()
  private socket: WebSocket | undefined
  /** Events for a page that is still loading: it hears them as soon as it is connected. */
  private unheard: (string | Uint8Array)[] = []
  private address = ''
  private crashed = false
  private destroyed = false
  private leaving = false
  /** The address that the service process has asked for, to tell it from one that the page goes to by itself. */
  private wanted: string | undefined
  private judgeWindow: WindowOpenHandler = () => ({ action: 'deny' })
  private target: Target | undefined
  private readonly attached: Promise<{ chromium: Chromium; target: Target }>

  constructor(target: Promise<Target>, preload: string | undefined, backgroundColor: string | undefined) {
    super()
    pages.add(this)
    doors.set(this.secret, {
      connected: socket => this.connect(socket),
      swallowsKey: stroke => {
        let swallow = false
        this.emit('before-input-event', { preventDefault: () => (swallow = true) }, stroke)
        return swallow || (stroke.type === 'keyDown' && pressMenuKeys(stroke))
      },
      callNative: (name, args) => this.native.call(name, args),
    })
    this.attached = this.attach(target, preload, backgroundColor)
    this.attached.catch((error: unknown) => {
      if (!this.destroyed) this.emit('did-fail-load', {}, -2, String(error), this.address, true)
    })
  }

  /** As in Electron, the first address is known from the moment it is asked for, not only once it has loaded. */
  getURL = (): string => this.address || (this.wanted ?? '')
  isDestroyed = (): boolean => this.destroyed
  /** Whether the service process has sent the page elsewhere and it hasn't arrived yet. */
  isLeaving = (): boolean => this.leaving
  setBackgroundThrottling(): void {}
  focus(): void {}

  // The shell never learns whether the developer tools are still open.
  isDevToolsOpened = (): boolean => false
  openDevTools(): void {}
  closeDevTools(): void {}
  toggleDevTools(): void {
    if (!hasDesktop) return
    this.attached
      .then(({ chromium, target: { targetId } }) => chromium.send('Target.openDevTools', { targetId }))
      .catch((error: unknown) => console.error('The developer tools could not be opened:', error))
  }

  setWindowOpenHandler(handler: WindowOpenHandler): void {
    this.judgeWindow = handler
  }

  /** Tells the application which address the page wants to open in a window of its own. */
  openWindow(url: string): void {
    this.judgeWindow({ url } as Parameters<WindowOpenHandler>[0])
  }

  send(event: string, ...args: unknown[]): void {
    const message = encode({ event, args })
    if (this.socket) this.socket.send(message)
    else this.unheard.push(message)
  }

  async loadURL(address: string): Promise<void> {
    const url = browserAddress(address)
    this.wanted = url
    this.leaving = true
    this.grantPermissions(url)
    const loaded = new Promise<void>((resolve, reject) => {
      this.once('did-finish-load', resolve)
      this.once('did-fail-load', (_event, code: number, description: string) =>
        reject(new Error(`${description} (${code}) loading '${address}'`)),
      )
    })
    const { errorText } = await this.command<{ errorText?: string }>('Page.navigate', { url })
    if (errorText) this.emit('did-fail-load', {}, -2, errorText, url, true)
    await loaded
    // Otherwise the mouse's button for "back" leads to the blank page with which the window has opened.
    await this.command('Page.resetNavigationHistory').catch(() => undefined) // the window has closed meanwhile
  }

  reload(): void {
    this.loadAgain({})
  }

  reloadIgnoringCache(): void {
    this.loadAgain({ ignoreCache: true })
  }

  private loadAgain(options: { ignoreCache?: boolean }): void {
    this.wanted = this.address
    this.leaving = true
    // A crashed page can't be reloaded, only navigated; a working one would merely jump to the "#" in its address.
    const command = this.crashed
      ? this.command('Page.navigate', { url: this.address })
      : this.command('Page.reload', options)
    this.crashed = false
    command.catch((error: unknown) => {
      if (!this.destroyed) console.error('The page could not be loaded again:', error)
    })
  }

  getZoomFactor = (): number => zoomFactor

  setZoomFactor(factor: number): void {
    zoomFactor = factor
    for (const page of pages) page.applyZoom()
  }

  /** Chromium's own zoom can't be steered from outside, so the page's root element grows instead. */
  private applyZoom(): void {
    this.executeJavaScript(
      `document.documentElement.style.zoom = ${zoomFactor}; dispatchEvent(new Event('resize'))`,
    ).catch(() => undefined)
  }

  async executeJavaScript(code: string, userGesture = false): Promise<unknown> {
    const answer = await this.command<{ result: { value?: unknown }; exceptionDetails?: { text: string } }>(
      'Runtime.evaluate',
      { expression: code, userGesture, awaitPromise: true, returnByValue: true },
    )
    if (answer.exceptionDetails) throw new Error(answer.exceptionDetails.text)
    return answer.result.value
  }

  /** Sends Chromium a command for this window's page. */
  async command<Result = unknown>(method: string, params: object = {}): Promise<Result> {
    const { chromium, target } = await this.attached
    return chromium.send<Result>(method, params, target.sessionId)
  }

  destroy(): void {
    if (this.destroyed) return
    this.destroyed = true
    doors.delete(this.secret)
    pages.delete(this)
    this.socket?.terminate()
    this.native.end()
    this.emit('destroyed')
  }

  private async attach(
    arriving: Promise<Target>,
    preload: string | undefined,
    backgroundColor: string | undefined,
  ) {
    // In this order: a new window may replace the running browser.
    const target = await arriving
    const chromium = await browser()
    this.target = target
    const requests = judgeRequests({
      contents: this,
      mainFrame: target.targetId,
      mayNavigate: url => this.mayNavigate(url),
      // The page may have given the request up meanwhile.
      send: (method, params) => void chromium.send(method, params, target.sessionId).catch(() => undefined),
    })
    chromium.follow(target.sessionId, (method, params) => this.receive(method, params, requests))
    const send = (method: string, params?: object) => chromium.send(method, params, target.sessionId)
    await Promise.all([
      send('Emulation.setDefaultBackgroundColorOverride', { color: readColor(backgroundColor) }),
      // Empty: the page asks the desktop, as the service process does.
      send('Emulation.setEmulatedMedia', {
        features: [{ name: 'prefers-color-scheme', value: process.env['KELVANE_SHELL_THEME'] ?? '' }],
      }),
      // Pages write dates and numbers in the desktop's language.
      send('Emulation.setLocaleOverride', { locale: app.getLocale() }),
      send('Page.enable'),
      send('Inspector.enable'),
      send('Page.addScriptToEvaluateOnNewDocument', { source: this.firstScript(preload) }),
      send('Fetch.enable', stoppedRequests()),
      // Without a screen Chromium has no file dialog of its own.
      send('Page.setInterceptFileChooserDialog', { enabled: !hasDesktop }),
    ])
    return { chromium, target }
  }

  /** Runs in each page of the window before the page's own scripts, in place of Electron's preload. */
  private firstScript(preload: string | undefined): string {
    const connect = readFileSync(join(import.meta.dirname, '../../shell-page/connect.js'), 'utf8')
    const settings: PageSettings = {
      secret: this.secret,
      platform: process.platform,
      kitLibrary: process.env['TERNWICK_USBXU_LIBRARY'],
      hasFrame: hasDesktop,
    }
    return `if (window === top && location.hostname.endsWith('.localhost') && !location.pathname.startsWith('/__shell/')) {
      ${connect}
      const shell = shellPage.connect(${JSON.stringify(settings)});
      (function (require, process, __dirname, module, exports) {${preload ? readFileSync(preload, 'utf8') : ''}
      })(shell.require, shell.process, ${JSON.stringify(dirname(preload ?? ''))}, { exports: {} }, {})
    }`
  }

  private connect(socket: WebSocket): void {
    this.native.prepare()
    this.socket?.terminate()
    this.socket = socket
    for (const message of this.unheard.splice(0)) socket.send(message)
    socket.on('close', () => {
      if (this.socket === socket) this.socket = undefined
    })
    socket.on('message', (data: Buffer, isBinary) => {
      const { id, channel, args } = decode(isBinary ? data : data.toString()) as {
        id: number
        channel: string
        args: unknown[]
      }
      const event = { sender: this as unknown as WebContents } as IpcMainInvokeEvent
      answerRequest(event, channel, args)
        .then(result => encode({ id, result }))
        .catch((error: unknown) => encode({ id, error: String(error) }))
        .then(reply => socket.send(reply))
        .catch((error: unknown) => console.error('A reply was lost:', error))
    })
  }

  private receive(method: string, params: never, requests: ReturnType<typeof judgeRequests>): void {
    switch (method) {
      case 'Page.frameNavigated': {
        const { frame } = params as {
          frame: { parentId?: string; url: string; urlFragment?: string; unreachableUrl?: string }
        }
        if (frame.parentId || frame.url.includes('/__shell/')) return
        this.address = (frame.unreachableUrl ?? frame.url) + (frame.urlFragment ?? '')
        this.leaving = false
        this.emit('did-navigate', {}, this.address)
        return
      }
      case 'Page.navigatedWithinDocument': {
        const { frameId, url } = params as { frameId: string; url: string }
        if (frameId === this.target?.targetId) this.address = url
        return
      }
      case 'Page.domContentEventFired':
        if (!this.address) return
        if (zoomFactor !== 1) this.applyZoom()
        return void this.emit('dom-ready', {})
      case 'Page.loadEventFired':
        if (!this.address) return
        return void this.emit('did-finish-load', {})
      case 'Page.windowOpen': {
        const { url } = params as { url: string }
        if (!url.includes('/__shell/')) this.openWindow(url)
        return
      }
      case 'Page.javascriptDialogOpening':
        return void this.emit('shell-dialog', params)
      case 'Page.fileChooserOpened':
        return void this.fillFileField(params)
      case 'Inspector.targetCrashed':
        this.crashed = true
        return void this.emit('render-process-gone', {}, { reason: 'crashed', exitCode: 1 })
      case 'Fetch.requestPaused':
        return requests.judge(params)
      case 'Fetch.authRequired':
        return void requests.logIn(params)
    }
  }

  private async fillFileField({ backendNodeId }: { backendNodeId: number }): Promise<void> {
    const { filePaths: files } = await dialog.showOpenDialog({})
    if (files.length === 0) return
    await this.command('DOM.setFileInputFiles', { files, backendNodeId }).catch((error: unknown) =>
      console.error('The file field stays empty:', error),
    )
  }

  /** Asks the application whether the page may go to an address, unless the service process itself has asked for it. */
  private mayNavigate(url: string): boolean {
    let prevented = false
    if (url !== this.wanted?.split('#')[0])
      this.emit('will-navigate', { preventDefault: () => (prevented = true), url }, url)
    return !prevented
  }

  /**
   * Tells Chromium what the application's permission rule grants the pages of this origin. Permissions that are set
   * over a window's session end with that window, in all others too, so these go over the browser's own.
   */
  private grantPermissions(url: string): void {
    const { origin } = new URL(url)
    for (const { name, granted } of permissionAnswers(this as unknown as WebContents, url)) {
      const setting = granted ? 'granted' : 'denied'
      this.attached
        .then(({ chromium }) =>
          chromium.send('Browser.setPermission', { permission: { name }, setting, origin }),
        )
        .catch(() => undefined) // Chromium refuses a permission that it doesn't know yet, which does no harm
    }
  }
}

ipcMain.handle('openWindow', ({ sender }, url) =>
  (sender as unknown as ShellWebContents).openWindow(String(url)),
)

/** Reads "#RRGGBB", or "#AARRGGBB" for a transparent window. */
function readColor(written = '#ffffff') {
  const number = parseInt(written.slice(1), 16)
  const a = written.length === 9 ? (number >>> 24) / 255 : 1
  return { r: (number >> 16) & 255, g: (number >> 8) & 255, b: number & 255, a }
}

import type { IpcMainInvokeEvent, OnHeadersReceivedListenerDetails, WebContents } from 'electron'
import { randomBytes } from 'node:crypto'
import { EventEmitter } from 'node:events'
import { readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import type { WebSocket } from 'ws'
import { app } from './app'
import { browser, type Target } from './browser'
import type { Chromium } from './chromium'
import { askForPageLogin, authInfo } from './http-login'
import { answerRequest } from './ipc-main'
import { pressMenuKeys } from './menu'
import { NativeCalls } from './native-calls'
import type { PageSettings } from './page/connect'
import { doors } from './page-server'
import { browserAddress } from './protocol'
import { permissionAnswers, proxySwitches, rules } from './session'
import { decode, encode } from './wire'

interface PausedRequest {
  requestId: string
  request: { url: string; method: string }
  frameId: string
  resourceType: string
  responseStatusCode?: number
  responseHeaders?: { name: string; value: string }[]
}

interface LoginWish {
  requestId: string
  request: { url: string }
  authChallenge: { source?: 'Server' | 'Proxy'; origin: string; scheme: string; realm: string }
}

type Answer = (method: string, params?: object) => void

type WindowOpenHandler = Parameters<WebContents['setWindowOpenHandler']>[0]

let lastId = 0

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
  private zoomFactor = 1
  /** Requests that have been given a login; whoever is asked for another one learns that it was refused. */
  private readonly loggingIn = new Set<string>()
  /** The address the service process itself has asked for: no navigation of the page's. */
  private wanted: string | undefined
  private openWindow: WindowOpenHandler = () => ({ action: 'deny' })
  private target: Target | undefined
  private readonly attached: Promise<{ chromium: Chromium; target: Target; gone: Promise<void> }>

  constructor(target: Promise<Target>, preload: string | undefined, backgroundColor: string | undefined) {
    super()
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

  /** As in Electron, the first page counts from the moment it is asked for. */
  getURL = (): string => this.address || (this.wanted ?? '')
  isDestroyed = (): boolean => this.destroyed
  /** Whether the service process has sent the page elsewhere and it hasn't arrived yet. */
  isLeaving = (): boolean => this.leaving
  setBackgroundThrottling(): void {}
  focus(): void {}

  // Chromium's own tools can be opened from its menu; this shell opens none.
  isDevToolsOpened = (): boolean => false
  openDevTools(): void {}
  closeDevTools(): void {}
  toggleDevTools(): void {}

  setWindowOpenHandler(handler: WindowOpenHandler): void {
    this.openWindow = handler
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
    // A crashed page can only be loaded anew; a living one would merely follow its address to the "#".
    const command = this.crashed
      ? this.command('Page.navigate', { url: this.address })
      : this.command('Page.reload', options)
    this.crashed = false
    command.catch((error: unknown) => {
      if (!this.destroyed) console.error('The page could not be loaded again:', error)
    })
  }

  getZoomFactor = (): number => this.zoomFactor

  /** Chromium's own zoom can't be steered from outside, so the page's root element grows instead. */
  setZoomFactor(factor: number): void {
    this.zoomFactor = factor
    this.executeJavaScript(`document.documentElement.style.zoom = ${factor}`).catch(() => undefined)
  }

  async executeJavaScript(code: string, userGesture = false): Promise<unknown> {
    const answer = await this.command<{ result: { value?: unknown }; exceptionDetails?: { text: string } }>(
      'Runtime.evaluate',
      { expression: code, userGesture, awaitPromise: true, returnByValue: true },
    )
    if (answer.exceptionDetails) throw new Error(answer.exceptionDetails.text)
    return answer.result.value
  }

  /** A command to the window's page in Chromium. */
  async command<Result = unknown>(method: string, params: object = {}): Promise<Result> {
    const { chromium, target } = await this.attached
    return chromium.send<Result>(method, params, target.sessionId)
  }

  destroy(): void {
    if (this.destroyed) return
    this.destroyed = true
    doors.delete(this.secret)
    this.socket?.terminate()
    this.native.end()
    this.emit('destroyed')
  }

  /** Settles when a page that is being closed has said its last words and is gone. */
  async left(): Promise<void> {
    await (
      await this.attached
    ).gone
  }

  private async attach(
    arriving: Promise<Target>,
    preload: string | undefined,
    backgroundColor: string | undefined,
  ) {
    // In this order: the window may need another browser than the one that is running.
    const target = await arriving
    const chromium = await browser()
    this.target = target
    const gone = chromium.follow(target.sessionId, (method, params) => this.receive(chromium, method, params))
    const send = (method: string, params?: object) => chromium.send(method, params, target.sessionId)
    await Promise.all([
      send('Emulation.setDefaultBackgroundColorOverride', { color: readColor(backgroundColor) }),
      // Empty: the page asks the desktop, as the service process does.
      send('Emulation.setEmulatedMedia', {
        features: [{ name: 'prefers-color-scheme', value: process.env['KELVANE_SHELL_THEME'] ?? '' }],
      }),
      // For dates and numbers, which pages write as the desktop does.
      send('Emulation.setLocaleOverride', { locale: app.getLocale() }),
      send('Page.enable'),
      send('Inspector.enable'),
      send('Page.addScriptToEvaluateOnNewDocument', { source: this.firstScript(preload) }),
      send('Fetch.enable', {
        // Chromium tells only of requests that it stops. Left alone with a proxy that wants a login, it waits for ever.
        handleAuthRequests: proxySwitches().length > 0,
        patterns: [
          { resourceType: 'Document', requestStage: 'Request' },
          ...(proxySwitches().length > 0 ? [{ urlPattern: '*' }] : []),
          ...(rules.headers?.urls ?? []).map(urlPattern => ({ urlPattern, requestStage: 'Response' })),
        ],
      }),
    ])
    return { chromium, target, gone }
  }

  /** Runs in each page of the window before the page's own scripts, in place of Electron's preload. */
  private firstScript(preload: string | undefined): string {
    const connect = readFileSync(join(import.meta.dirname, '../../shell-page/connect.js'), 'utf8')
    const settings: PageSettings = {
      secret: this.secret,
      platform: process.platform,
      kitLibrary: process.env['TERNWICK_USBXU_LIBRARY'],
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

  private receive(chromium: Chromium, method: string, params: never): void {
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
        if (this.zoomFactor !== 1) this.setZoomFactor(this.zoomFactor)
        return void this.emit('dom-ready', {})
      case 'Page.loadEventFired':
        if (!this.address) return
        return void this.emit('did-finish-load', {})
      case 'Page.windowOpen': {
        const { url } = params as { url: string }
        if (!url.includes('/__shell/')) this.openWindow({ url } as Parameters<WindowOpenHandler>[0])
        return
      }
      case 'Page.javascriptDialogOpening':
        return void this.emit('shell-dialog', params)
      case 'Inspector.targetCrashed':
        this.crashed = true
        return void this.emit('render-process-gone', {}, { reason: 'crashed', exitCode: 1 })
      case 'Fetch.requestPaused':
        return this.judge(params, this.answerTo(chromium, params))
      case 'Fetch.authRequired':
        return void this.logIn(params, this.answerTo(chromium, params))
    }
  }

  private answerTo(chromium: Chromium, { requestId }: { requestId: string }): Answer {
    return (method, params) => {
      // The page may have given the request up meanwhile.
      chromium.send(method, { requestId, ...params }, this.target?.sessionId).catch(() => undefined)
    }
  }

  /** Decides on a navigation before it begins, and on an answer's headers before the page sees them. */
  private judge(paused: PausedRequest, send: Answer): void {
    const { request, frameId, resourceType } = paused
    if (paused.responseStatusCode !== undefined) return this.rewriteHeaders(paused, send)
    let prevented = false
    // A request of another kind comes without a status when it was given up.
    const navigates = resourceType === 'Document' && frameId === this.target?.targetId
    if (navigates && request.url !== this.wanted?.split('#')[0]) {
      this.emit('will-navigate', { preventDefault: () => (prevented = true), url: request.url }, request.url)
    }
    if (prevented) send('Fetch.failRequest', { errorReason: 'Aborted' })
    else send('Fetch.continueRequest')
  }

  private async logIn({ requestId, request, authChallenge }: LoginWish, send: Answer): Promise<void> {
    const { source, origin, scheme, realm } = authChallenge
    const info = authInfo(source === 'Proxy', origin, scheme, realm)
    const firstAuthAttempt = !this.loggingIn.has(requestId)
    this.loggingIn.add(requestId)
    const login = await askForPageLogin(this, { url: request.url, firstAuthAttempt }, info)
    if (!login) this.loggingIn.delete(requestId)
    send('Fetch.continueWithAuth', {
      authChallengeResponse: login
        ? { response: 'ProvideCredentials', ...login }
        : { response: 'CancelAuth' },
    })
  }

  private rewriteHeaders(paused: PausedRequest, send: Answer): void {
    if (!rules.headers) return send('Fetch.continueResponse')
    const responseHeaders: Record<string, string[]> = {}
    for (const { name, value } of paused.responseHeaders ?? []) (responseHeaders[name] ??= []).push(value)
    const details = {
      url: paused.request.url,
      method: paused.request.method,
      responseHeaders,
      statusCode: paused.responseStatusCode,
      webContentsId: this.id,
    } as OnHeadersReceivedListenerDetails
    rules.headers.listener(details, answer => {
      if (answer.cancel) return send('Fetch.failRequest', { errorReason: 'BlockedByClient' })
      const headers = Object.entries(answer.responseHeaders ?? responseHeaders)
      send('Fetch.continueResponse', {
        responseCode: paused.responseStatusCode,
        responseHeaders: headers.flatMap(([name, values]) => [values].flat().map(value => ({ name, value }))),
      })
    })
  }

  /** Tells Chromium what the application's permission rule grants the pages of this origin. */
  private grantPermissions(url: string): void {
    const { origin } = new URL(url)
    for (const { name, granted } of permissionAnswers(this as unknown as WebContents, url)) {
      const setting = granted ? 'granted' : 'denied'
      // A name that this Chromium doesn't know yet is refused, and nothing is lost.
      this.command('Browser.setPermission', { permission: { name }, setting, origin }).catch(() => undefined)
    }
  }
}

/** "#RRGGBB", or "#AARRGGBB" for a window that others shine through. */
function readColor(written = '#ffffff') {
  const number = parseInt(written.slice(1), 16)
  const a = written.length === 9 ? (number >>> 24) / 255 : 1
  return { r: (number >> 16) & 255, g: (number >> 8) & 255, b: number & 255, a }
}

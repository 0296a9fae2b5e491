import { chromium, expect, test as base, type Browser, type Page } from '@playwright/test'
import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import type { Commands } from '../shell/control'
import { launchApplication, type LaunchedApplication } from '../shell/launch'
import type { holdBack } from '../standins/cloud/control'
import { startCloud, type Cloud } from '../standins/cloud/server'
import { SAMPLE_SPEECH_FILE } from '../standins/cloud/speech-file'
import { KIT_STANDIN, runtimeStandIns } from '../scripts/build'
import { makeHome } from '../scripts/make-home'
import { canIsolate, enterOwnNetwork } from './network-namespace'

const DEBUGGING_PORT = 9222
const SLOW_START_MS = 30_000
/** The name under which the application knows the cloud's stand-in. */
const CLOUD_ADDRESS = 'http://cloud.kelvane.test:13220'

/** The whole application with a home folder of its own. */
export class Application {
  private launched: LaunchedApplication | undefined
  private browser: Browser | undefined
  private readonly folders = makeHome()
  readonly home = this.folders.HOME
  readonly env: NodeJS.ProcessEnv = {
    ...this.folders,
    LANG: 'en_US.UTF-8',
    // Many desktops set it, and it counts before LANG.
    LANGUAGE: undefined,
    DISPLAY: '',
    KELVANE_SHELL_DEBUGGING_PORT: `${DEBUGGING_PORT}`,
    KELVANE_SHELL_MICROPHONE: SAMPLE_SPEECH_FILE,
    TERNWICK_USBXU_LIBRARY: KIT_STANDIN,
    // A test that needs a computer without the agent runtime names an empty folder here.
    ...runtimeStandIns,
  }
  /** The service process's script, if a test needs that of another build. */
  service: string | undefined
  output = ''

  /** Starts the application, also again after it has ended, and returns its main page. */
  async start(env: Record<string, string> = {}): Promise<Page> {
    this.spawn(env)
    return this.attach(env['KELVANE_SHELL_THEME'] === 'dark')
  }

  /** Starts the application without waiting for a window. */
  spawn(env: Record<string, string> = {}): LaunchedApplication {
    const launched = launchApplication({ ...process.env, ...this.env, ...env }, 'pipe', this.service)
    for (const stream of [launched.process.stdout, launched.process.stderr]) {
      stream?.on('data', (part: Buffer) => (this.output += part))
    }
    this.launched ??= launched
    return launched
  }

  /** The page that shows this route, as soon as there is one. */
  async page(route = ''): Promise<Page> {
    for (;;) {
      const found = this.findPage(route)
      if (found) return found
      // The shell starts another browser when the application has set a proxy meanwhile.
      if (!this.browser?.isConnected()) this.browser = await this.connect()
      await new Promise(resolve => setTimeout(resolve, 50))
    }
  }

  findPage(route = ''): Page | undefined {
    const pages = this.browser?.contexts().flatMap(context => context.pages()) ?? []
    return pages.find(page => page.url().includes(route) && !page.url().includes('/__shell/'))
  }

  /** Lets the page's process die, and answers the page that takes its place. */
  async crash(page: Page): Promise<Page> {
    const debugging = await page.context().newCDPSession(page)
    debugging.send('Page.crash').catch(() => undefined) // nobody is left to answer
    await expect.poll(this.log).toContain('已在 render-process-gone 后尝试 reload 渲染进程')
    // Playwright gives a crashed page up for good; only a new connection sees the page that replaced it.
    await this.browser?.close()
    return this.attach(false)
  }

  async command<C extends keyof Commands>(command: C, ...args: Parameters<Commands[C]>) {
    if (!this.launched) throw new Error('The application is not running')
    return this.launched.command(command, ...args)
  }

  state = () => this.command('state')

  /** Waits until the process has ended, and returns its exit code. */
  async ended(): Promise<number | null> {
    const process = this.launched?.process
    if (this.isRunning()) await new Promise(resolve => process?.once('exit', resolve))
    await this.browser?.close()
    this.launched = undefined
    return process?.exitCode ?? null
  }

  async quit(): Promise<number | null> {
    await this.command('quit').catch(() => undefined) // the application may be gone before it has answered
    return this.ended()
  }

  /** Deletes the application's home folder. Chromium writes its profile for a moment longer than the application lives. */
  remove = (): Promise<void> => rm(this.home, { recursive: true, force: true, maxRetries: 20 })

  crashLog = (): string => this.read('tmp/ternwick-main-crash.log')

  /** The application writes its lines up to half a second later. */
  log = (): string => {
    const folder = join(this.home, 'config/Kelvane/logs')
    const files = existsSync(folder) ? readdirSync(folder) : []
    return files.map(name => readFileSync(join(folder, name), 'utf8')).join('')
  }

  /** A file below the home folder; empty when it isn't there. */
  read(path: string): string {
    const file = join(this.home, path)
    return existsSync(file) ? readFileSync(file, 'utf8') : ''
  }

  isRunning(): boolean {
    const process = this.launched?.process
    // A process that a signal has ended, such as a crash, has no exit code.
    return process !== undefined && process.exitCode === null && process.signalCode === null
  }

  /** A Chromium that is still starting refuses connections, and drops one now and then, or leaves it hanging. */
  private async connect(): Promise<Browser> {
    for (;;) {
      try {
        const address = `http://127.0.0.1:${DEBUGGING_PORT}`
        const browser = await chromium.connectOverCDP(address, { timeout: 10_000 })
        // Playwright hides that it couldn't prepare a page: it has no address then, and a script in it would never end.
        const isPrepared = browser.contexts().every(context => context.pages().every(page => page.url()))
        if (isPrepared) return browser
        await browser.close()
      } catch (error) {
        if (!this.isRunning())
          throw new Error(`The application ended while starting:\n${this.output}`, { cause: error })
        await new Promise(resolve => setTimeout(resolve, 30))
      }
    }
  }

  private async attach(dark: boolean): Promise<Page> {
    this.browser = await this.tellWhenSlow('its browser', this.connect())
    const page = await this.tellWhenSlow('its first page', this.page())
    // Without a listener Playwright would answer the page's dialogs, which the shell answers itself.
    page.on('dialog', () => undefined)
    // Playwright tells every page that the desktop is light, unless it hears otherwise.
    if (dark) await this.tellWhenSlow('its colours', page.emulateMedia({ colorScheme: 'dark' }))
    await this.tellWhenSlow('a script in its page', page.addInitScript(hideLeavingToasts))
    await this.tellWhenSlow('a script in its page', page.evaluate(hideLeavingToasts))
    await this.tellWhenSlow('the end of loading', page.waitForLoadState())
    return page
  }

  /** Says what a start waits for, and what there is by then. Its test would only say that its time is up. */
  private async tellWhenSlow<Result>(wanted: string, arriving: Promise<Result>): Promise<Result> {
    const tell = () => {
      const known = this.browser?.contexts().flatMap(context => context.pages().map(page => page.url()))
      console.warn(`A start still waits for ${wanted}. Playwright knows ${known?.join()}.`)
      // Whoever hangs gives no answer, so each is told by itself.
      const answers = {
        Chromium: fetch(`http://127.0.0.1:${DEBUGGING_PORT}/json/list`).then(response => response.text()),
        'The application': this.state().then(({ windows, dialogs }) => JSON.stringify({ windows, dialogs })),
      }
      for (const [who, answer] of Object.entries(answers))
        void answer.catch(String).then(present => console.warn(`${who} has ${present}`))
    }
    const patience = setTimeout(tell, SLOW_START_MS)
    return arriving.finally(() => clearTimeout(patience))
  }
}

/** Nobody reads a toast that is fading away: to a test its text is gone at once. */
function hideLeavingToasts(): void {
  const sheet = new CSSStyleSheet()
  sheet.replaceSync('[data-removed="true"] :is([data-title], [data-description]) { visibility: hidden }')
  document.adoptedStyleSheets.push(sheet)
}

/** Has the page send a request to the cloud, and waits until it has drawn what came before the answer. */
export const askCloud = (page: Page): Promise<void> =>
  page.evaluate(async url => {
    const body = JSON.stringify({ method: 'GET', url })
    await window.bridge.ipc.invoke('hostapi:fetch', { path: '/api/http-proxy', method: 'POST', body })
    await new Promise(drawn => requestAnimationFrame(() => requestAnimationFrame(drawn)))
  }, CLOUD_ADDRESS)

/** Lets go of answers that were held back, and waits until the page has dealt with them. */
export async function deliver(page: Page, ...answers: ReturnType<typeof holdBack>[]): Promise<void> {
  for (const answer of answers) answer()
  await Promise.all(answers.map(({ sent }) => sent))
  await askCloud(page)
}

interface Fixtures {
  /** Each test starts it by itself. */
  application: Application
  cloud: Cloud
}

export const test = base.extend<Fixtures, { network: void }>({
  network: [
    // oxlint-disable-next-line no-empty-pattern -- Playwright reads the names of the fixtures from here
    async ({}, use) => {
      if (canIsolate()) enterOwnNetwork()
      await use()
    },
    { scope: 'worker', auto: true },
  ],
  // oxlint-disable-next-line no-empty-pattern
  cloud: async ({}, use) => {
    const cloud = await startCloud()
    await use(cloud)
    await cloud.close()
  },
  application: async ({ cloud: _cloud }, use, info) => {
    const application = new Application()
    await use(application)
    if (info.status !== info.expectedStatus) {
      const shot = await application
        .findPage()
        ?.screenshot()
        .catch(() => undefined) // its window may be gone
      if (shot) await info.attach('window.png', { body: shot, contentType: 'image/png' })
      await info.attach('output.txt', { body: application.output })
      await info.attach('crash-log.txt', { body: application.crashLog() })
    }
    if (application.isRunning()) await application.quit()
    await application.remove()
  },
})

export { expect }

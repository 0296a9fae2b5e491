import { join } from 'node:path'
import { app, commandLineSwitches, lifetime } from './app'
import { Chromium } from './chromium'
import { startPageServer } from './page-server'
import { anyPageOrigin, resolverRules } from './protocol'
import { proxySwitches } from './session'

export interface Target {
  targetId: string
  sessionId: string
}

const BACKGROUND_SWITCHES = [
  '--no-first-run',
  '--no-default-browser-check',
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-sync',
  '--disable-quic',
  '--disable-translate',
  '--disable-features=Translate,MediaRouter',
  '--disable-popup-blocking',
  // A hidden window goes on working: it holds the meeting that is being recorded.
  '--disable-background-timer-throttling',
  '--disable-renderer-backgrounding',
  '--disable-backgrounding-occluded-windows',
  '--autoplay-policy=no-user-gesture-required',
  '--password-store=basic',
]

let starting: Promise<Chromium> | undefined
/** Whoever waits for a window that Chromium is about to open. */
const waiting: ((target: Target) => void)[] = []

/** The one Chromium of this process, started with its first window. */
export function browser(): Promise<Chromium> {
  starting ??= start()
  return starting
}

/** Chromium's own commands; they come before those the application gives, so that the latter win. */
async function start(): Promise<Chromium> {
  const { port } = await startPageServer()
  const headless = process.platform === 'linux' && !process.env['DISPLAY'] && !process.env['WAYLAND_DISPLAY']
  const debuggingPort = process.env['KELVANE_SHELL_DEBUGGING_PORT']
  const chromium = new Chromium([
    `--user-data-dir=${join(app.getPath('userData'), 'chromium')}`,
    `--host-resolver-rules=${resolverRules(port)},MAP *.kelvane.test 127.0.0.1`,
    ...BACKGROUND_SWITCHES,
    ...(headless ? ['--headless=new', '--hide-scrollbars'] : []),
    ...(process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : []),
    ...(debuggingPort ? [`--remote-debugging-port=${debuggingPort}`] : []),
    ...proxySwitches(),
    ...commandLineSwitches(),
    ...(process.env['KELVANE_SHELL_SWITCHES']?.split(' ') ?? []),
    `--app=${anyPageOrigin()}/__shell/blank`,
  ])
  process.on('exit', () => chromium.kill())
  chromium.on('exit', () => {
    starting = undefined
    void lifetime.destroyWindows()
  })
  chromium.on(
    'event',
    (method, params: { sessionId: string; targetInfo: { targetId: string; type: string } }) => {
      if (method !== 'Target.attachedToTarget' || params.targetInfo.type !== 'page') return
      const target = { targetId: params.targetInfo.targetId, sessionId: params.sessionId }
      const next = waiting.shift()
      if (next) return next(target)
      // Opened by a page or a link: the application decides about those by the address alone.
      chromium.send('Target.closeTarget', { targetId: target.targetId }).catch(() => undefined)
    },
  )
  await chromium.send('Target.setAutoAttach', {
    autoAttach: true,
    waitForDebuggerOnStart: false,
    flatten: true,
  })
  return chromium
}

/** A fresh window: the one Chromium starts with, else one that `opener` opens. */
export async function newTarget(opener?: Target): Promise<Target> {
  const target = new Promise<Target>(resolve => waiting.push(resolve))
  const chromium = await browser()
  if (opener) {
    // A target made by the debugging protocol would bring an address bar.
    const expression = `void window.open('${anyPageOrigin()}/__shell/blank', '_blank', 'popup,noopener')`
    await chromium.send('Runtime.evaluate', { expression, userGesture: true }, opener.sessionId)
  }
  return target
}

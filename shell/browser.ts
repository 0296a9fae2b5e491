import type { Rectangle } from 'electron'
import { join } from 'node:path'
import { setTimeout } from 'node:timers/promises'
import { errorText } from '#contract/error-text'
import { app, commandLineSwitches, lifetime } from './app'
import { Chromium } from './chromium'
import { keepNoPasswords } from './chromium-preferences'
import { hasDesktop, setWorkArea } from './operating-system'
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
]

const PROFILE_PAUSE_MS = 500
/** Counted, since a launch may itself take longer than any time that could be set here. */
const PROFILE_TRIES = 8
/** What a Chromium says that has found the profile in use; the second, if it has handed its start over to the other one. */
const PROFILE_IN_USE = /ProcessSingleton|has ended with code 0/

interface Started {
  chromium: Promise<Chromium>
  /** The window Chromium opens by itself when it starts. */
  firstWindow: Promise<Target>
  proxy: string
}

let started: Started | undefined
/** Callers that wait for a window which Chromium is about to open. */
const waiting: ((target: Target) => void)[] = []

/** The one Chromium of this process. Started ahead of the first window, it shows that window sooner. */
export function browser(): Promise<Chromium> {
  if (!started) {
    const firstWindow = new Promise<Target>(resolve => waiting.push(resolve))
    const running = { chromium: start(), firstWindow, proxy: proxySwitches().join() }
    started = running
    const forget = (failure?: Error) => {
      if (started !== running) return // `closeBrowser` has ended it
      if (failure) {
        console.error(failure.message)
        process.exitCode = 1
      }
      started = undefined
      lifetime.destroyWindows()
    }
    running.chromium.then(
      chromium => chromium.on('exit', forget),
      () => undefined, // the callers of `browser` hear of the failure
    )
  }
  return started.chromium
}

/** Learns from the first window which part of the screen no taskbar covers. */
export async function measureScreen(): Promise<void> {
  const chromium = await browser()
  const window = await started?.firstWindow
  const { result } = await chromium.send<{ result: { value: Rectangle } }>(
    'Runtime.evaluate',
    {
      expression:
        '({ x: screen.availLeft, y: screen.availTop, width: screen.availWidth, height: screen.availHeight })',
      returnByValue: true,
    },
    window?.sessionId,
  )
  setWorkArea(result.value)
}

/** A WAV file may take the microphone's place. Chromium reads it only when a page opens the microphone. */
function microphoneSwitches(): string[] {
  const file = process.env['KELVANE_SHELL_MICROPHONE']
  if (!file) return []
  return [
    // `device-count` is the number of cameras; the only camera is the meeting kit, which `page/native.ts` adds.
    '--use-fake-device-for-media-stream=device-count=0',
    `--use-file-for-fake-audio-capture=${file}`,
  ]
}

/** Starts Chromium. The application's switches come after the shell's, so that they win. */
async function start(): Promise<Chromium> {
  const port = await startPageServer()
  const debuggingPort = process.env['KELVANE_SHELL_DEBUGGING_PORT']
  const profile = join(app.getPath('userData'), 'chromium')
  keepNoPasswords(profile)
  const switches = [
    `--user-data-dir=${profile}`,
    // The language that pages see; `--lang` sets only that of Chromium's own menus.
    `--accept-lang=${app.getLocale()}`,
    `--host-resolver-rules=${resolverRules(port)},MAP *.kelvane.test 127.0.0.1`,
    ...BACKGROUND_SWITCHES,
    ...(hasDesktop ? [`--class=${app.getName()}`] : ['--headless=new', '--hide-scrollbars']),
    // On Wayland no window learns its place on the screen.
    ...(process.env['DISPLAY'] ? ['--ozone-platform=x11'] : []),
    // Otherwise a bar in each window warns of these switches.
    '--test-type',
    ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
    ...(debuggingPort ? [`--remote-debugging-port=${debuggingPort}`] : []),
    ...microphoneSwitches(),
    ...proxySwitches(),
    ...commandLineSwitches(),
    // The application's own choice is meant for its secrets, which `safe-storage.ts` keeps here.
    '--password-store=basic',
    ...(process.env['KELVANE_SHELL_SWITCHES']?.split(' ') ?? []),
    `--app=${anyPageOrigin()}/__shell/blank`,
  ]
  return launchWhenFree(switches).catch((error: unknown) => {
    if (!errorText(error).includes('No usable sandbox')) throw error
    console.warn('This system has no sandbox for Chromium: its pages run without.')
    return launchWhenFree(['--no-sandbox', ...switches])
  })
}

/** The browser of an application that was killed a moment ago may still hold the profile. */
async function launchWhenFree(switches: string[]): Promise<Chromium> {
  for (let tries = 1; ; tries++) {
    try {
      return await launch(switches)
    } catch (error) {
      if (tries === PROFILE_TRIES || !PROFILE_IN_USE.test(errorText(error))) throw error
      await setTimeout(PROFILE_PAUSE_MS)
    }
  }
}

async function launch(switches: string[]): Promise<Chromium> {
  const chromium = new Chromium(switches)
  const kill = () => chromium.kill()
  process.on('exit', kill)
  chromium.on('exit', () => process.off('exit', kill))
  chromium.on(
    'event',
    (method, params: { sessionId: string; targetInfo: { targetId: string; type: string } }) => {
      if (method !== 'Target.attachedToTarget' || params.targetInfo.type !== 'page') return
      const target = { targetId: params.targetInfo.targetId, sessionId: params.sessionId }
      const next = waiting.shift()
      if (next) return next(target)
      // A page has opened this window. The application has already heard its address and decides what to do with it.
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
  if (opener) {
    const target = new Promise<Target>(resolve => waiting.push(resolve))
    // A window made with the debugging protocol's own command would have an address bar.
    const expression = `void window.open('${anyPageOrigin()}/__shell/blank', '_blank', 'popup,noopener')`
    await (await browser()).send('Runtime.evaluate', { expression, userGesture: true }, opener.sessionId)
    return target
  }
  if (started && started.proxy !== proxySwitches().join()) {
    // The application has changed its proxy, which Chromium reads only when it starts.
    await lifetime.closeBrowser()
  }
  await browser()
  return started?.firstWindow ?? Promise.reject(new Error('Chromium has ended'))
}

lifetime.closeBrowser = async () => {
  const ending = started
  started = undefined
  waiting.length = 0 // the windows that callers wait for won't open any more
  const chromium = await ending?.chromium.catch(() => undefined)
  await chromium?.close()
}

import { chromium } from '@playwright/test'
import { spawn, type ChildProcess } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join, normalize } from 'node:path'
import { pathToFileURL } from 'node:url'
import { findChromium } from '../shell/find-chromium'
import { launchApplication } from '../shell/launch'
import { loadFile } from '../shell/load-file'
import { median } from './figures'

const DEBUGGING_PORT = 9333

type Paint = 'first-contentful-paint' | 'largest-contentful-paint'

/** The built pages on a plain web server, for a browser that knows nothing of the application. */
export async function servePages(): Promise<{ address: string; close: () => void }> {
  const server = createServer(async (request, response) => {
    const path = new URL(request.url ?? '/', 'http://page').pathname
    const file = await loadFile(pathToFileURL(join('dist', normalize(path))).href).catch(() => undefined)
    response.writeHead(file?.status ?? 404, Object.fromEntries(file?.headers ?? []))
    response.end(file && Buffer.from(await file.arrayBuffer()))
  })
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve))
  const { port } = server.address() as AddressInfo
  return { address: `http://127.0.0.1:${port}/index.html`, close: () => server.close() }
}

/** Milliseconds from the start of a bare Chromium to its first text on the screen. */
export async function timeBareChromium(address: string): Promise<number> {
  const profile = mkdtempSync(join(tmpdir(), 'bench-'))
  const started = Date.now()
  const browser = spawn(
    findChromium() ?? 'chromium',
    [
      '--headless=new',
      '--no-sandbox',
      '--no-first-run',
      '--disable-background-networking',
      `--user-data-dir=${profile}`,
      `--remote-debugging-port=${DEBUGGING_PORT}`,
      `--app=${address}`,
    ],
    { stdio: 'ignore' },
  )
  const painted = await timeOfPaint('first-contentful-paint', browser)
  rmSync(profile, { recursive: true, force: true, maxRetries: 5 })
  return painted - started
}

/** Milliseconds from the start of the application to its first or its largest text on the screen. */
export async function timeApplication(env: NodeJS.ProcessEnv, which: Paint): Promise<number> {
  const started = Date.now()
  const debugging = { KELVANE_SHELL_DEBUGGING_PORT: `${DEBUGGING_PORT}` }
  const { process: child } = launchApplication({ ...process.env, ...env, ...debugging }, 'pipe')
  child.stdout?.resume()
  child.stderr?.resume()
  return (await timeOfPaint(which, child)) - started
}

/** When the page was painted, by its own clock. Ends the browser, or the application, afterwards. */
async function timeOfPaint(which: Paint, child: ChildProcess): Promise<number> {
  const endpoint = `http://127.0.0.1:${DEBUGGING_PORT}`
  const answers = () =>
    fetch(endpoint).then(
      () => true,
      () => false,
    )
  while (!(await answers())) await pause(10)
  const browser = await chromium.connectOverCDP(endpoint)
  const findPage = () =>
    browser
      .contexts()
      .flatMap(context => context.pages())
      .find(page => page.url().includes('index.html'))
  let page = findPage()
  while (!page) {
    await pause(10)
    page = findPage()
  }
  // The largest text of a page may be followed by a larger one for a while.
  if (which === 'largest-contentful-paint') await pause(2000)
  const painted = await page.evaluate(async name => {
    const type = name === 'first-contentful-paint' ? 'paint' : name
    const at = await new Promise<number>(resolve => {
      new PerformanceObserver(list => {
        const entry = list
          .getEntries()
          .findLast(({ name: found, entryType }) => [found, entryType].includes(name))
        if (entry) resolve(entry.startTime)
      }).observe({ type, buffered: true })
    })
    return performance.timeOrigin + at
  }, which)
  const ended = new Promise(resolve => child.once('exit', resolve))
  child.kill()
  await browser.close().catch(() => undefined)
  await ended
  await pause(300) // Chromium still writes its profile
  return painted
}

const pause = (ms: number) => new Promise(resolve => setTimeout(resolve, ms))

/** Measures both in turns, so that a slow moment of the machine meets both, and prints their medians. */
export async function compare(
  what: string,
  runs: number,
  time: () => Promise<number>,
  baseline: () => Promise<number>,
): Promise<void> {
  const times: { ours: number; bare: number }[] = []
  for (let run = 0; run <= runs; run++) times.push({ ours: await time(), bare: await baseline() })
  const [, ...counted] = times
  const ours = median(counted.map(pair => pair.ours))
  const bare = median(counted.map(pair => pair.bare))
  const ratio = median(counted.map(pair => pair.ours / pair.bare))
  console.log(
    `${what}: ${ours.toFixed(0)} ms; a bare Chromium: ${bare.toFixed(0)} ms; ratio ${ratio.toFixed(2)}`,
  )
}

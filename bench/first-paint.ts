import { spawn } from 'node:child_process'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join, normalize } from 'node:path'
import { pathToFileURL } from 'node:url'
import { chromium } from '@playwright/test'
import { buildWhenStale } from '../scripts/build'
import { findChromium } from '../shell/find-chromium'
import { launchApplication } from '../shell/launch'
import { loadFile } from '../shell/load-file'
import { startCloud } from '../standins/cloud/server'

const RUNS = 7
const PORT = 9333

/** From the start of the process to the first text on the screen, beside a bare Chromium with the same page. */
export default async function firstPaint(): Promise<void> {
  await buildWhenStale()
  const cloud = await startCloud()
  const pages = createServer(async (request, response) => {
    const path = new URL(request.url ?? '/', 'http://page').pathname
    const file = await loadFile(pathToFileURL(join('dist', normalize(path))).href).catch(() => undefined)
    response.writeHead(file?.status ?? 404, Object.fromEntries(file?.headers ?? []))
    response.end(file && Buffer.from(await file.arrayBuffer()))
  })
  await new Promise<void>(resolve => pages.listen(0, '127.0.0.1', resolve))
  const address = `http://127.0.0.1:${(pages.address() as AddressInfo).port}/index.html`

  // In turns, so that a slow moment of the machine meets both.
  const times: { application: number; bare: number }[] = []
  for (let run = 0; run <= RUNS; run++) {
    times.push({ application: await timeApplication(), bare: await timeBareChromium(address) })
  }
  pages.close()
  await cloud.close()

  const [, ...counted] = times
  const application = median(counted.map(time => time.application))
  const bare = median(counted.map(time => time.bare))
  const ratio = median(counted.map(time => time.application / time.bare))
  console.log(
    `Start to first paint: ${application} ms; a bare Chromium: ${bare} ms; ratio ${ratio.toFixed(2)}`,
  )
}

const median = (values: number[]) => values.sort((a, b) => a - b)[Math.floor(values.length / 2)] ?? NaN

async function timeApplication(): Promise<number> {
  const home = mkdtempSync(join(tmpdir(), 'bench-'))
  const started = Date.now()
  const { process: child } = launchApplication(
    {
      ...process.env,
      HOME: home,
      XDG_CONFIG_HOME: home,
      DISPLAY: '',
      KELVANE_SHELL_DEBUGGING_PORT: `${PORT}`,
    },
    'pipe',
  )
  child.stdout?.resume()
  child.stderr?.resume()
  return untilFirstPaint(started, home, () => child.kill(), child)
}

async function timeBareChromium(address: string): Promise<number> {
  const home = mkdtempSync(join(tmpdir(), 'bench-'))
  const started = Date.now()
  const child = spawn(
    findChromium() ?? 'chromium',
    [
      '--headless=new',
      '--no-sandbox',
      '--no-first-run',
      '--disable-background-networking',
      `--user-data-dir=${home}`,
      `--remote-debugging-port=${PORT}`,
      `--app=${address}`,
    ],
    { stdio: 'ignore' },
  )
  return untilFirstPaint(started, home, () => child.kill(), child)
}

async function untilFirstPaint(
  started: number,
  home: string,
  end: () => void,
  child: { once(event: 'exit', listener: () => void): unknown },
): Promise<number> {
  const endpoint = `http://127.0.0.1:${PORT}`
  while (
    !(await fetch(endpoint).then(
      () => true,
      () => false,
    ))
  ) {
    await new Promise(resolve => setTimeout(resolve, 10))
  }
  const browser = await chromium.connectOverCDP(endpoint)
  for (;;) {
    for (const page of browser.contexts().flatMap(context => context.pages())) {
      if (!page.url().includes('index.html')) continue
      const painted = await page.evaluate(async () => {
        await new Promise(resolve => {
          new PerformanceObserver(list => {
            if (list.getEntriesByName('first-contentful-paint').length > 0) resolve(undefined)
          }).observe({ type: 'paint', buffered: true })
        })
        const entry = performance.getEntriesByName('first-contentful-paint')[0]
        return performance.timeOrigin + (entry?.startTime ?? NaN)
      })
      const ended = new Promise<void>(resolve => child.once('exit', resolve))
      end()
      await browser.close().catch(() => undefined)
      await ended
      await new Promise(resolve => setTimeout(resolve, 300)) // Chromium still writes its profile
      rmSync(home, { recursive: true, force: true, maxRetries: 5 })
      return Math.round(painted - started)
    }
    await new Promise(resolve => setTimeout(resolve, 10))
  }
}

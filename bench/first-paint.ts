import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { buildWhenStale } from '../scripts/build'
import { launchApplication } from '../shell/launch'
import { startCloud } from '../standins/cloud/server'
import { compare, DEBUGGING_PORT, servePages, timeBareChromium, timeOfPaint } from './bare-chromium'

const RUNS = 7

/** From the start of the process to the first text on the screen, beside a bare Chromium with the same page. */
export default async function firstPaint(): Promise<void> {
  await buildWhenStale()
  const cloud = await startCloud()
  const pages = await servePages()
  await compare('Start to first paint', RUNS, timeApplication, () => timeBareChromium(pages.address))
  pages.close()
  await cloud.close()
}

async function timeApplication(): Promise<number> {
  const home = mkdtempSync(join(tmpdir(), 'bench-'))
  const env = {
    HOME: home,
    XDG_CONFIG_HOME: home,
    DISPLAY: '',
    KELVANE_SHELL_DEBUGGING_PORT: `${DEBUGGING_PORT}`,
  }
  const started = Date.now()
  const { process: child } = launchApplication({ ...process.env, ...env }, 'pipe')
  child.stdout?.resume()
  child.stderr?.resume()
  const painted = await timeOfPaint('first-contentful-paint', child)
  rmSync(home, { recursive: true, force: true, maxRetries: 5 })
  return painted - started
}

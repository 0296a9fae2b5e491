import { rmSync } from 'node:fs'
import { buildWhenStale } from '../scripts/build'
import { makeHome } from '../scripts/make-home'
import { startCloud } from '../standins/cloud/server'
import { compare, servePages, timeApplication, timeBareChromium } from './bare-chromium'

const RUNS = 7

/** From the start of the process to the first text on the screen, beside a bare Chromium with the same page. */
export default async function firstPaint(): Promise<void> {
  await buildWhenStale()
  const cloud = await startCloud()
  const pages = await servePages()
  await compare('Start to first paint', RUNS, timeFirstStart, () => timeBareChromium(pages.address))
  pages.close()
  await cloud.close()
}

async function timeFirstStart(): Promise<number> {
  const folders = makeHome()
  const time = await timeApplication({ ...folders, DISPLAY: '' }, 'first-contentful-paint')
  rmSync(folders.HOME, { recursive: true, force: true, maxRetries: 5 })
  return time
}

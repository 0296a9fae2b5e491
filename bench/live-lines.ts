/*
 * Feeds made-up speech results into a running meeting and measures the page's work for a line,
 * first with few lines and then after 5,000 more. Both measurements use one page, so the short one
 * has to come first. After that it opens the floating window and counts the state messages
 * reaching it during a burst of lines; 60 or more in the second make the process exit with 1.
 */
import type { Page } from '@playwright/test'
import { setTimeout as delay } from 'node:timers/promises'
import type { Application } from '../e2e/application'
import { startMeeting } from '../e2e/people'
import type { Cloud } from '../standins/cloud/server'
import { speakSampleSpeech } from '../standins/cloud/speech-file'
import { withApplication } from './application'
import { watchWork } from './page-work'
import { report } from './report'

const NEW_LINES = 60
const BURST = 400

/** What one more live line costs the page after 5,000 others, and how often the floating window is told of lines. */
export default () => withApplication(liveLines)

async function liveLines(application: Application, cloud: Cloud): Promise<void> {
  await speakSampleSpeech()
  const page = await startMeeting(application, cloud)
  await page.locator('.line').first().waitFor()

  const short = await costOfLine(page, cloud)
  for (let line = 0; line < 5000; line += 1) say(cloud)
  // Work left over from the 5,000 lines would otherwise fall into the first pass of `costOfLine`,
  // which is subtracted, and make a line look too cheap.
  await delay(3000)
  const long = await costOfLine(page, cloud)
  report('A new line after 5,000', long, ['after a few', short], 16)

  await page.getByRole('button', { name: 'Open floating window' }).click()
  const hud = await application.page('#/meeting-hud')
  await hud.locator('.hud-lines').waitFor()
  // Not awaited here, so that the second of counting runs while the burst below is sent. 400 lines
  // with pauses of 2 ms fill at least 0.8 s of it.
  const counting = hud.evaluate(async () => {
    let pushes = 0
    const stop = window.bridge.ipc.on('meeting-hud-state', () => (pushes += 1))
    await new Promise(resolve => setTimeout(resolve, 1000))
    stop()
    return pushes
  })
  for (let line = 0; line < BURST; line += 1) {
    say(cloud)
    await delay(2)
  }
  const pushes = await counting
  console.log(
    `${pushes} pushes a second to the floating window (${pushes < 60 ? 'within' : 'OVER'} the limit of 60)`,
  )
  if (pushes >= 60) process.exitCode = 1
}

/** Milliseconds of work that the page has with each line. */
async function costOfLine(page: Page, cloud: Cloud): Promise<number> {
  const busy = await watchWork(page)
  const workDuring = async (step: () => void) => {
    const before = await busy()
    for (let line = 0; line < NEW_LINES; line += 1) {
      step()
      await delay(50)
    }
    return (await busy()) - before
  }
  // The recording goes on meanwhile, and its share of the work is subtracted.
  const recording = await workDuring(() => undefined)
  // With 30 ms of work in the silent pass and 150 ms in the one with lines, a line costs (150 -
  // 30) / 60 = 2 ms.
  return ((await workDuring(() => say(cloud))) - recording) / NEW_LINES
}

let said = 0

function say({ state }: Cloud): void {
  const [live] = state.live.values()
  said += 1
  const data = {
    result: `${said}: the scanners arrive that same morning.`.repeat(1 + (said % 5)),
    spkid: said % 7,
    errCode: '0',
  }
  for (const listener of live?.listeners.keys() ?? [])
    listener.send(JSON.stringify({ type: 'asr_result', timestamp: Date.now(), data }))
}

/*
 * Runs the application twice, each time in a meeting with the cloud object at hand. The first run
 * compares the arrival of sound frames with an even stream of one per 20 ms and measures how much
 * the page works meanwhile. The second pushes samples straight into the page's message handler and
 * compares memory before and after. Both pass their figures to `check`, which marks the process as
 * failed but lets the remaining measurements go on.
 */
import type { Page } from '@playwright/test'
import { setTimeout as delay } from 'node:timers/promises'
import type { Application } from '../e2e/application'
import { startMeeting } from '../e2e/people'
import type { Cloud } from '../standins/cloud/server'
import { speakSampleSpeech } from '../standins/cloud/speech-file'
import { withApplication } from './application'

const FRAME_MS = 20
const HOURS = 3

/**
 * Records for ten minutes, or as many as the argument says: does every frame arrive in time, and how busy is the page?
 * Then the sound of three hours passes through the page as fast as it can: does any of it stay there?
 */
export default async function recording([minutes = '10']: string[]): Promise<void> {
  await speakSampleSpeech()
  await withApplication((application, cloud) => measureFrames(application, cloud, Number(minutes) * 60_000))
  await withApplication(measureMemory)
}

function check(what: string, measured: number, unit: string, limit: number): void {
  // A figure equal to the limit is over it, and so is NaN, because no comparison with NaN is true.
  const kept = measured < limit
  console.log(`${what}: ${measured.toFixed(1)} ${unit} (${kept ? 'within' : 'OVER'} the limit of ${limit})`)
  if (!kept) process.exitCode = 1
}

async function measureFrames(application: Application, cloud: Cloud, durationMs: number): Promise<void> {
  const page = await startMeeting(application, cloud)
  await page.getByRole('button', { name: 'End Meeting' }).click()
  await page.getByText('Meeting ended. Record saved.').waitFor()
  // Work that follows the end of a meeting gets time to settle, or it would count as idle load.
  await delay(3000)
  const idle = await busyShare(page, 10_000)

  await page.getByRole('button', { name: 'Start New Meeting' }).click()
  const clicked = performance.now()
  // This array is still empty and fills while the code below waits. Its times and `clicked` come
  // from the same clock.
  const arrivals = watchFrames(cloud)
  while (arrivals.length === 0) await delay(5)
  check('From the click to the first frame', (arrivals[0] ?? 0) - clicked, 'ms', 2000)

  await page.getByRole('button', { name: 'Got it' }).click()
  const busy = await busyShare(page, durationMs)
  check('The page is busy', busy * 100, '%', 5)
  console.log(`  without a meeting: ${(idle * 100).toFixed(1)} %`)

  // How late each frame is against an even stream. Lost sound makes all that follow late.
  const lateness = arrivals.map((time, index) => time - index * FRAME_MS)
  // Needs at least one time, since `reduce` has no starting value here. Unlike a spread into
  // `Math.min`, it also copes with the frames of very long recordings.
  const soonest = (times: number[]) => times.reduce((least, time) => Math.min(least, time))
  // After three lost frames each later index is 3 too low, so lateness grows by 60 ms, and 60 / 20
  // gives 3. The soonest of 100 frames is compared, so that a single delayed frame doesn't look
  // like a lost one.
  const missing = (soonest(lateness.slice(-100)) - soonest(lateness.slice(0, 100))) / FRAME_MS
  check(`Frames missing of ${arrivals.length}`, missing, 'frames', 1)
  const latest = lateness.reduce((most, time) => Math.max(most, time))
  check('The latest frame came late by', latest - soonest(lateness), 'ms', 100)
}

/** When each frame of the next meeting reaches the cloud. */
function watchFrames({ state }: Cloud): number[] {
  const arrivals: number[] = []
  const watching = setInterval(() => {
    const [live] = state.live.values()
    if (!live?.meeting.sound) return
    clearInterval(watching)
    const { frames } = live.meeting.sound
    // An own `push` hides the prototype's for this one array. The original has to be called
    // through the prototype, or the function would call itself.
    frames.push = frame => {
      arrivals.push(performance.now())
      return Array.prototype.push.call(frames, frame)
    }
  }, 1)
  return arrivals
}

async function busyShare(page: Page, durationMs: number): Promise<number> {
  const devTools = await page.context().newCDPSession(page)
  await devTools.send('Performance.enable', { timeDomain: 'threadTicks' })
  const busySeconds = async () => {
    const { metrics } = await devTools.send('Performance.getMetrics')
    return metrics.find(({ name }) => name === 'TaskDuration')?.value ?? NaN
  }
  const before = await busySeconds()
  await delay(durationMs)
  // Half a second of tasks within 10,000 ms gives 0.05, shown as 5.0 %, which already fails a
  // limit of 5.
  return ((await busySeconds()) - before) / (durationMs / 1000)
}

/** Measures a recording without Opus, in which the most bytes pass through the page. */
async function measureMemory(application: Application, cloud: Cloud): Promise<void> {
  const page = await startMeeting(application, cloud, () => {
    Reflect.deleteProperty(window, 'AudioEncoder')
    // `extends` is evaluated before the assignment, so it still means the browser's own class. The
    // page's node then leaves its port in `window.capture`, where `passMinutes` finds it.
    window.AudioWorkletNode = class extends AudioWorkletNode {
      constructor(...args: ConstructorParameters<typeof AudioWorkletNode>) {
        super(...args)
        Object.assign(window, { capture: this.port })
      }
    }
  })
  const devTools = await page.context().newCDPSession(page)
  const usedBytes = async () => {
    await devTools.send('HeapProfiler.collectGarbage')
    const { usedSize, backingStorageSize } = await devTools.send('Runtime.getHeapUsage')
    // The contents of typed arrays lie outside the JavaScript heap, so the heap's size alone would
    // miss retained sound.
    return usedSize + backingStorageSize
  }
  const passMinutes = (minutes: number) =>
    page.evaluate(async count => {
      const { capture } = window as unknown as { capture: MessagePort }
      for (let minute = 0; minute < count; minute++) {
        // 1875 blocks of 512 samples are 960,000 samples, a minute at 16,000 a second.
        for (let block = 0; block < 1875; block++) {
          capture.onmessage?.(new MessageEvent('message', { data: new Float32Array(512).fill(0.1) }))
        }
        // Between two minutes the page gets a turn for its other tasks.
        await new Promise(resolve => setTimeout(resolve, 20))
      }
    }, minutes)

  // What the page sets up once is in place after these minutes and doesn't count as growth.
  await passMinutes(10)
  const before = await usedBytes()
  await passMinutes(HOURS * 60)
  // The 180 minutes are about 659 MB as floats, so a page that kept them would be far over the
  // limit.
  check(`Memory that ${HOURS} hours leave behind`, ((await usedBytes()) - before) / 2 ** 20, 'MB', 50)
}

/*
 * Gives the cloud three recordings, a second and an hour of Opus and an hour of raw samples, and
 * measures how long the page takes until each can be played. The sound is filled in after signing
 * in, because the page's own encoder makes the Opus packets. While a meeting is being prepared,
 * the memory of the browser's lasting processes is sampled. The short meeting comes first, since
 * its time is the baseline for the two long ones.
 */
import { readFileSync } from 'node:fs'
import type { Page } from '@playwright/test'
import type { Application } from '../e2e/application'
import { goTo, ownKit, startSignedIn } from '../e2e/people'
import { SAMPLE_ACCOUNT } from '../standins/cloud/accounts'
import { newMeeting, type RecordedSound } from '../standins/cloud/meetings'
import type { Cloud } from '../standins/cloud/server'
import { withApplication } from './application'
import { report, reportBytes } from './report'

const MB = 1024 * 1024
const READY_LIMIT_MS = 30_000
const GROWTH_LIMIT_BYTES = 300 * MB

/** From a click on a meeting until its recording can be played, where the cloud has only the bytes that the kit sent. */
export default () => withApplication(hourOfSound)

async function hourOfSound(application: Application, cloud: Cloud): Promise<void> {
  ownKit(cloud)
  const meeting = (name: string, seconds: number, format: RecordedSound['format']) =>
    newMeeting({ owner: SAMPLE_ACCOUNT.email, name, seconds, sound: { format, frames: [] } })
  // The order matters: the loop below reads `times.Second` when it reports the other two.
  const meetings = [
    meeting('Second', 1, 'opus'),
    meeting('Opus', 3600, 'opus'),
    meeting('Samples', 3600, 'pcm'),
  ]
  cloud.state.meetings.all = new Map(meetings.map(known => [known.id, known]))
  cloud.control.faults.push({ match: 'raw-url', code: 7103, times: 100 })

  const page = await startSignedIn(application)
  await page.waitForURL(/devices/)
  const packets = await encodeSecond(page)
  // The meetings are already in the cloud's map, and these are the same objects, so it sees the
  // added frames. An hour of Opus repeats the same 50 packets 3600 times, as 180,000 references;
  // an hour of samples is 3600 blocks of 32,000 zero bytes, about 115 MB.
  for (const { seconds, sound } of meetings)
    for (let second = 0; second < seconds; second++)
      sound?.frames.push(...(sound.format === 'opus' ? packets : [new Uint8Array(32_000)]))
  await goTo(page, '/meetings')

  const times: Record<string, number> = {}
  for (const { name } of meetings) {
    await page.locator('.row', { hasText: name }).click()
    const growth = await watchMemory(page)
    const start = performance.now()
    await page
      .getByRole('button', { name: 'play', exact: true, disabled: false })
      .waitFor({ timeout: 120_000 })
    times[name] = performance.now() - start
    console.log(name, await page.locator('.transport').innerText())
    // Called for the short meeting too, since this call is what stops the sampling timer.
    const grown = growth()
    if (name !== 'Second') {
      report(`One hour of ${name}`, times[name], ['one second', times.Second ?? NaN], READY_LIMIT_MS)
      reportBytes('extra memory of the browser', grown, GROWTH_LIMIT_BYTES)
    }
  }
}

/** One second of a tone as the kit would send it: 50 packets. */
async function encodeSecond(page: Page): Promise<Uint8Array[]> {
  const packets = await page.evaluate(async () => {
    const found: number[][] = []
    const encoder = new AudioEncoder({
      output(chunk) {
        const packet = new Uint8Array(chunk.byteLength)
        chunk.copyTo(packet)
        // Packets leave the page as plain arrays of numbers and become bytes again on this side.
        found.push([...packet])
      },
      error: console.error,
    })
    encoder.configure({ codec: 'opus', sampleRate: 16_000, numberOfChannels: 1, bitrate: 24_000 })
    // The phase grows by 1/6 per sample, which at 16,000 samples a second is a tone of about 424
    // Hz, at a third of full volume.
    const data = Float32Array.from({ length: 16_000 }, (_, at) => Math.sin(at / 6) / 3)
    encoder.encode(
      new AudioData({
        format: 'f32',
        sampleRate: 16_000,
        numberOfChannels: 1,
        numberOfFrames: 16_000,
        timestamp: 0,
        data,
      }),
    )
    // `encode` only queues the work; the packets are complete once the flush has resolved.
    await encoder.flush()
    return found
  })
  return packets.map(packet => Uint8Array.from(packet))
}

/** The returned function tells how much more memory the browser's processes have used at most since this call. */
async function watchMemory(page: Page): Promise<() => number> {
  const session = await page.context().browser()?.newBrowserCDPSession()
  const { processInfo = [] } = (await session?.send('SystemInfo.getProcessInfo')) ?? {}
  // The browser's other processes come and go.
  const lasting = processInfo.filter(({ type }) => type === 'browser' || type === 'renderer')
  // Pss divides each shared page among the processes that use it, so the sum doesn't count shared
  // memory twice. The file gives kilobytes: "Pss: 2048 kB" adds 2,097,152 bytes.
  const inUse = () =>
    lasting.reduce((sum, { id }) => {
      const [, kilobytes] = /^Pss: +(\d+)/m.exec(readFileSync(`/proc/${id}/smaps_rollup`, 'utf8')) ?? []
      return sum + Number(kilobytes) * 1024
    }, 0)
  const before = inUse()
  let peak = before
  // A peak shorter than the 100 ms between two samples can be missed.
  const timer = setInterval(() => (peak = Math.max(peak, inUse())), 100)
  return () => {
    clearInterval(timer)
    // One last sample covers the time since the timer's latest tick. The result is never negative,
    // because the peak starts at `before`.
    return Math.max(peak, inUse()) - before
  }
}

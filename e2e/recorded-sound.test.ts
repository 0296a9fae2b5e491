import type { Page } from '@playwright/test'
import { readFileSync } from 'node:fs'
import type { Cloud } from '../standins/cloud/server'
import { SAMPLE_SPEECH_FILE } from '../standins/cloud/speech-file'
import { expect, test, type Application } from './application'
import { ownKit, startSignedIn } from './people'
import { soundOffsets } from './sound-offsets'

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const liveMeeting = ({ state }: Cloud) => [...state.live.values()][0]?.meeting

/** Starts a meeting in a page that `change` has made a little different. */
async function record(application: Application, cloud: Cloud, change: () => void): Promise<Page> {
  ownKit(cloud)
  const page = await startSignedIn(application)
  await page.evaluate(change)
  await application.command('plugKit', { serialNumber: 'KV-7' })
  await page.getByRole('navigation').getByRole('button', { name: 'Meetings' }).click()
  await button(page, 'Start New Meeting').click()
  await button(page, 'Allow').click()
  return page
}

/** One frame is lost. */
function failOnce(): void {
  let frames = 0
  window.AudioEncoder = class extends AudioEncoder {
    override encode(frame: AudioData): void {
      frames += 1
      if (frames === 200) this.close()
      super.encode(frame)
    }
  }
}

for (const [format, circumstance, change] of [
  ['opus', 'with an encoder that fails once', failOnce],
  ['pcm', 'without an encoder', () => Reflect.deleteProperty(window, 'AudioEncoder')],
] as const) {
  test(`what was said is in the recording, ${circumstance}`, async ({ application, cloud }) => {
    const page = await record(application, cloud, change)
    await button(page, 'Got it').click()
    await page.waitForTimeout(15_000)
    const meeting = liveMeeting(cloud)
    expect(meeting?.sound?.format).toBe(format)
    await button(page, 'End Meeting').click()
    await expect(page.getByText('Meeting ended. Record saved.')).toBeVisible()

    if (meeting) cloud.state.recordings.addresses.set('test', meeting)
    const recording = await fetch('http://127.0.0.1:13220/recordings/test.wav')
    const offsets = soundOffsets(
      new Uint8Array(await recording.arrayBuffer()),
      readFileSync(SAMPLE_SPEECH_FILE),
    )
    expect(offsets.length).toBeGreaterThan(3)
    // Besides the lost frame a busy test machine may stumble by some 10 ms.
    expect(Math.max(...offsets) - Math.min(...offsets)).toBeLessThan(50)
  })
}

test('a meeting that can’t be recorded ends at once, and another one can be started', async ({
  application,
  cloud,
}) => {
  const page = await record(application, cloud, () => Reflect.deleteProperty(window, 'AudioWorkletNode'))
  await expect(page.getByText('Failed to start recording: AudioWorkletNode is not defined')).toBeVisible()
  await expect.poll(() => liveMeeting(cloud)).toBeUndefined()
  await expect(page.getByText('Meeting ended. Record saved.')).toBeHidden()
  await expect(button(page, 'Start New Meeting')).toBeEnabled()
})

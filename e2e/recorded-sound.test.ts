import type { Page } from '@playwright/test'
import { readFileSync } from 'node:fs'
import type { Cloud } from '../standins/cloud/server'
import { SAMPLE_SPEECH_FILE } from '../standins/cloud/speech-file'
import { expect, test } from './application'
import { button, clickToClose, startMeeting } from './people'
import { soundOffsets } from './sound-offsets'
import { testWithSoundServer } from './sound-server'

const liveMeeting = ({ state }: Cloud) => [...state.live.values()][0]?.meeting

/** Makes the page's sound encoder fail once, which loses one frame. */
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
    const page = await startMeeting(application, cloud, change)
    const [live] = cloud.state.live.values()
    await expect.poll(() => live?.speech.position).toBeGreaterThan(12_000)
    const meeting = live?.meeting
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

/** How many audio nodes of finished recordings the page still holds. */
async function countKeptNodes(page: Page): Promise<number> {
  const debugging = await page.context().newCDPSession(page)
  const { result: prototype } = await debugging.send('Runtime.evaluate', {
    expression: 'AudioWorkletNode.prototype',
  })
  // This collects the garbage first.
  const { objects } = await debugging.send('Runtime.queryObjects', {
    prototypeObjectId: prototype.objectId ?? '',
  })
  const { result } = await debugging.send('Runtime.callFunctionOn', {
    objectId: objects.objectId,
    functionDeclaration: 'function () { return this.length }',
  })
  await debugging.detach()
  return result.value as number
}

test('a meeting that can’t be recorded ends at once, and another one can be started', async ({
  application,
  cloud,
}) => {
  const page = await startMeeting(application, cloud)
  await button(page, 'End Meeting').click()
  await expect.poll(() => liveMeeting(cloud)).toBeUndefined()
  await expect.poll(() => countKeptNodes(page)).toBe(0)

  const worklet = await page.evaluateHandle(() => AudioWorkletNode)
  await page.evaluate(() => Reflect.deleteProperty(window, 'AudioWorkletNode'))
  await button(page, 'Start New Meeting').click()
  await expect(page.getByText('Failed to start recording: AudioWorkletNode is not defined')).toBeVisible()
  await expect.poll(() => liveMeeting(cloud)).toBeUndefined()

  await worklet.evaluate(AudioWorkletNode => Object.assign(window, { AudioWorkletNode }))
  await page.clock.install()
  // The sound system answers only once more: when the microphone is checked.
  const hanging = await page.evaluateHandle(() => {
    const { mediaDevices } = navigator
    const open = mediaDevices.getUserMedia.bind(mediaDevices)
    const state = { isReached: false, end: () => void (mediaDevices.getUserMedia = open) }
    mediaDevices.getUserMedia = constraints => {
      mediaDevices.getUserMedia = () => {
        state.isReached = true
        return new Promise(() => {})
      }
      return open(constraints)
    }
    return state
  })
  await button(page, 'Start New Meeting').click()
  await expect.poll(() => hanging.evaluate(({ isReached }) => isReached)).toBe(true)
  await page.clock.fastForward(30_000)
  await expect(page.getByText('Microphone is being used by another application')).toBeVisible()
  await expect.poll(() => liveMeeting(cloud)).toBeUndefined()

  await hanging.evaluate(({ end }) => end())
  await button(page, 'Start New Meeting').click()
  await expect(page.getByRole('dialog').getByRole('button', { name: 'Got it' })).toBeVisible()
})

test('live lines come back when their connection is lost, and a cloud in trouble gets a pause', async ({
  application,
  cloud,
}) => {
  const page = await startMeeting(application, cloud)
  const subscriptions = () =>
    cloud.control.requests.filter(request => request === 'voice-processing subscribe_asr').length
  const cutLines = () => {
    for (const [socket, path] of cloud.control.sockets) if (path.includes('voice')) socket.terminate()
  }
  await expect(page.locator('.line').first()).toBeVisible()
  cloud.control.faults.push({ match: 'SOCKET /halvik-fennaro/voice', cut: true, times: 2 })
  const cutAt = Date.now()
  cutLines()
  await expect.poll(subscriptions).toBe(2)
  // The connection is opened again at once, and then after two pauses of 3 s.
  expect(Date.now() - cutAt).toBeGreaterThan(5900)

  const lines = await page.locator('.line').count()
  await expect.poll(() => page.locator('.line').count(), { timeout: 20_000 }).toBeGreaterThan(lines)
})

test('when the microphone is pulled out, another one takes its place', async ({ application, cloud }) => {
  const page = await startMeeting(application, cloud, () => {
    const { mediaDevices } = navigator
    const open = mediaDevices.getUserMedia.bind(mediaDevices)
    mediaDevices.getUserMedia = async constraints => {
      const stream = await open(constraints)
      const [track] = stream.getAudioTracks()
      window.addEventListener('pull-out', () => {
        track?.stop()
        track?.dispatchEvent(new Event('ended'))
      })
      return stream
    }
  })
  const lines = page.locator('.line')
  await expect(lines.first()).toBeVisible()
  await page.evaluate(() => window.dispatchEvent(new Event('pull-out')))
  // Silence would bring no further lines.
  await expect(lines.nth(2)).toBeVisible({ timeout: 30_000 })
})

const WITHOUT_COMPUTER_SOUND =
  'This meeting records microphone audio only; speaker output cannot be captured.'

test('who may not record what the computer plays is told', async ({ application, cloud }) => {
  application.env['KELVANE_NO_COMPUTER_SOUND'] = '1'
  const page = await startMeeting(application, cloud)
  await expect(page.getByText(WITHOUT_COMPUTER_SOUND)).toBeVisible()
})

test('a recording that loses what the computer plays says so', async ({ application, cloud }) => {
  const page = await startMeeting(application, cloud, () => {
    const { mediaDevices } = navigator
    const capture = mediaDevices.getDisplayMedia.bind(mediaDevices)
    mediaDevices.getDisplayMedia = async () => {
      mediaDevices.getDisplayMedia = () => Promise.reject(new DOMException('Refused', 'NotAllowedError'))
      const stream = await capture()
      const [track] = stream.getAudioTracks()
      setTimeout(() => track?.dispatchEvent(new Event('ended')), 1000)
      return stream
    }
  })
  await expect(page.getByText(WITHOUT_COMPUTER_SOUND)).toBeVisible()
  await button(page, 'Got it').click()
  await expect(page.getByText(WITHOUT_COMPUTER_SOUND)).toBeHidden()
})

/** Whether the last frame of the recording is a tone of 1000 Hz. */
function isTone(cloud: Cloud): boolean {
  // At 16 kHz a wave of the tone is 16 samples long: half a wave later each sample has the opposite sign.
  const frame = new Int16Array(new Uint8Array(liveMeeting(cloud)?.sound?.frames.at(-1) ?? []).buffer)
  return (
    frame.length > 0 &&
    frame.slice(8).filter((sample, index) => sample * (frame[index] ?? 0) < 0).length > 0.95 * frame.length
  )
}

test('what the computer plays is recorded, also after headphones were plugged in', async ({
  application,
  cloud,
}) => {
  const page = await startMeeting(application, cloud, () => {
    Reflect.deleteProperty(window, 'AudioEncoder')
    const { mediaDevices } = navigator
    const capture = mediaDevices.getDisplayMedia.bind(mediaDevices)
    const enumerate = mediaDevices.enumerateDevices.bind(mediaDevices)
    const context = new AudioContext()
    const outputs = {
      speakers: context.createMediaStreamDestination(),
      headphones: context.createMediaStreamDestination(),
    }
    let output: keyof typeof outputs = 'speakers'
    const tone = new OscillatorNode(context, { frequency: 1000 })
    tone.connect(outputs.speakers)
    tone.start()
    mediaDevices.enumerateDevices = async () => [
      ...(await enumerate()).filter(({ kind }) => kind !== 'audiooutput'),
      { kind: 'audiooutput', deviceId: 'default', groupId: output, label: output, toJSON: () => output },
    ]
    mediaDevices.getDisplayMedia = async () => {
      await capture()
      return outputs[output].stream.clone()
    }
    window.addEventListener('plug-in', () => {
      output = 'headphones'
      tone.disconnect()
      mediaDevices.dispatchEvent(new Event('devicechange'))
      setTimeout(() => tone.connect(outputs.headphones), 3000)
    })
  })
  await expect.poll(() => isTone(cloud)).toBe(true)
  await page.evaluate(() => window.dispatchEvent(new Event('plug-in')))
  await expect.poll(() => isTone(cloud)).toBe(false)
  await expect.poll(() => isTone(cloud)).toBe(true)
})

test('a chosen microphone that is silent at first takes over as soon as it is heard', async ({
  application,
  cloud,
}) => {
  const page = await startMeeting(application, cloud, () => {
    Reflect.deleteProperty(window, 'AudioEncoder')
    const { mediaDevices } = navigator
    const open = mediaDevices.getUserMedia.bind(mediaDevices)
    const context = new AudioContext()
    const headset = context.createMediaStreamDestination()
    const tone = new OscillatorNode(context, { frequency: 1000 })
    tone.start()
    window.addEventListener('unmute', () => tone.connect(headset))
    mediaDevices.getUserMedia = async constraints => {
      const isChosen = JSON.stringify(constraints).includes('"exact":"default"')
      const stream = isChosen ? headset.stream.clone() : await open(constraints)
      // Both are plugged into one sound card.
      for (const track of stream.getAudioTracks()) track.getSettings = () => ({ groupId: 'sound card' })
      return stream
    }
  })
  await expect(page.locator('.line').first()).toBeVisible()
  await page.evaluate(() => window.dispatchEvent(new Event('unmute')))
  await expect.poll(() => isTone(cloud)).toBe(true)
})

testWithSoundServer(
  'a recording goes on when its sound server was restarted or its only microphone was away, and hinders no other one',
  async ({ application, cloud, soundServer }) => {
    const page = await startMeeting(application, cloud)
    const lines = page.locator('.line')
    await expect(lines.first()).toBeVisible()
    // The recording opens the microphone again after the floating window has closed.
    await button(page, 'Open floating window').click()
    await clickToClose(button(await application.page('#/meeting-hud'), 'Restore'))
    await expect.poll(async () => (await application.state()).windows).toHaveLength(1)
    await soundServer.restart()
    await expect(page.getByText('Recording stopped…')).toBeVisible()
    const heard = await lines.count()
    await expect.poll(() => lines.count()).toBeGreaterThan(heard + 1)
    await expect(page.getByText('Recording…')).toBeVisible()

    await button(page, 'End Meeting').click()
    await expect(page.getByText('Your computer’s sound system was interrupted.')).toBeVisible()
    await soundServer.restart()
    await button(page, 'Start New Meeting').click()
    await page.getByRole('dialog').getByRole('button', { name: 'Got it' }).click()
    await expect(lines.first()).toBeVisible()

    // The start of a recording makes the browser look at the devices, which it does for some seconds.
    await page.waitForTimeout(12_000)
    soundServer.pullOutMicrophone()
    await expect(page.getByText('No microphone')).toBeVisible()
    soundServer.plugInMicrophone()
    await expect(page.getByText('Recording…')).toBeVisible()
  },
)

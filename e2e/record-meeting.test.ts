import type { Page } from '@playwright/test'
import { cutConnections, holdBack } from '../standins/cloud/control'
import { holdJobs } from '../standins/cloud/meetings-jobs'
import type { Cloud } from '../standins/cloud/server'
import { askCloud, deliver, expect, test, type Application } from './application'
import {
  addNoor,
  ask,
  button,
  clickToClose,
  goTo,
  kitNamed,
  openMeetings,
  ownKit,
  pickLanguage,
  section,
  signIn,
  signOut,
  startMeeting,
  startSignedIn,
} from './people'

const liveMeetings = ({ state }: Cloud) => [...state.live.values()].map(({ meeting }) => meeting)
/** How many frames of sound have reached the cloud. */
const framesIn = (cloud: Cloud) => liveMeetings(cloud)[0]?.sound?.frames.length ?? 0

async function askForMeeting(application: Application, cloud: Cloud): Promise<Page> {
  const page = await openMeetings(application, cloud)
  // A double click must not start two meetings.
  await button(page, 'Start New Meeting').dblclick()
  await expect(page.getByText('Device not connected')).toBeVisible()
  await application.command('plugKit', { serialNumber: 'KV-7' })
  return page
}

async function record(application: Application, cloud: Cloud): Promise<Page> {
  const page = await askForMeeting(application, cloud)
  await button(page, 'Allow').click()
  await expect(page.getByText('Meeting started')).toBeVisible()
  await expect(page.getByText('Meeting recording is now on.')).toBeVisible()
  await button(page, 'Got it').click()
  return page
}

test('a meeting starts as soon as its kit is plugged in, and ends when the kit is pulled out, not when it registers anew', async ({
  application,
  cloud,
}) => {
  const page = await record(application, cloud)
  await expect.poll(() => framesIn(cloud)).toBeGreaterThan(50)
  const [meeting, ...others] = liveMeetings(cloud)
  expect(others).toEqual([])

  // For a moment the kit can't be read, but it is there.
  await application.command('power', 'resume')
  const heard = framesIn(cloud)
  await expect.poll(() => framesIn(cloud)).toBeGreaterThan(heard + 200)

  // Other pages can be opened during a meeting; when it ends, the meetings page comes back by itself.
  await expect(button(page, 'Start New Meeting')).toHaveAttribute('data-on')
  await section(page, 'Devices').click()
  await expect(page).toHaveURL(/#\/devices$/)
  await application.command('unplugKit')
  await expect(page.getByText('Device offline. Meeting ended automatically.')).toBeVisible()
  await expect(page).toHaveURL(/#\/meetings$/)
  await expect.poll(() => meeting?.isRecording).toBe(false)
  await expect(button(page, 'Start New Meeting')).toBeEnabled()
  await expect(button(page, 'Start New Meeting')).not.toHaveAttribute('data-on')
})

test('without the microphone there is no meeting, and the next start asks again', async ({
  application,
  cloud,
}) => {
  const page = await askForMeeting(application, cloud)
  await button(page, "Don't allow").click()
  await button(page, 'Start New Meeting').click()
  await expect(button(page, 'Allow')).toBeVisible()
  expect(liveMeetings(cloud)).toEqual([])
})

test('no kit is called unbound while the list of kits fails; one without a token is tried again when it is plugged in anew', async ({
  application,
  cloud,
}) => {
  const kit = ownKit(cloud)
  kit.deviceToken = ''
  for (const kits of cloud.state.devices.bound.values()) kits.push(kitNamed('KV-8'))
  const page = await startSignedIn(application)
  await section(page, 'Meetings').click()
  const failure = page.getByText('Failed to create meeting. Please try again later.')
  cloud.control.faults.push({ match: 'device', times: 100, httpStatus: 503 })
  await page.reload()
  await button(page, 'Start New Meeting').click()
  await expect(page.getByRole('dialog', { name: 'Device not connected' })).toBeVisible()
  await application.command('plugKit', { serialNumber: 'KV-7' })
  await button(page, 'Dismiss').click()
  await expect(failure).toHaveCount(0)
  await button(page, 'Close').last().click()
  await button(page, 'Start New Meeting').click()
  await expect(failure).toBeVisible()
  cloud.control.faults.length = 0
  await application.command('unplugKit')
  await expect(failure).toBeHidden()

  await button(page, 'Start New Meeting').click()
  const missing = page.getByRole('dialog', { name: 'Device not connected' }).getByRole('listitem')
  await expect(missing).toHaveCount(2)
  await application.command('plugKit', { serialNumber: 'KV-7' })
  await expect(failure).toBeVisible()
  await expect(missing).toHaveCount(1)

  kit.deviceToken = 'fresh token'
  await application.command('unplugKit')
  await expect(missing).toHaveCount(2)
  await application.command('plugKit', { serialNumber: 'KV-7' })
  await expect(button(page, 'Allow')).toBeVisible()
  expect(cloud.control.requests.filter(request => request.includes('device/bind'))).toHaveLength(2)
})

test('whoever has closed the question for a kit isn’t told afterwards that there is no meeting', async ({
  application,
  cloud,
}) => {
  const { faults } = cloud.control
  const page = await openMeetings(application, cloud)
  const failure = page.getByText('Network error')
  for (const ask of [() => page.reload(), () => button(page, 'Start New Meeting').click()]) {
    faults.push({ match: 'device/list', times: 2, httpStatus: 503 }) // the page tries twice
    await ask()
    await expect(failure).toBeVisible()
    await button(page, 'Dismiss').click()
    await expect(failure).toBeHidden()
  }
  await expect(page.getByRole('dialog', { name: 'Device not connected' })).toBeVisible()

  faults.push({ match: 'device/list', httpStatus: 503 })
  const list = holdBack(cloud.control, { match: 'device/list', httpStatus: 503 })
  await application.command('plugKit', { serialNumber: 'KV-7' })
  await expect.poll(() => faults).toEqual([])
  await button(page, 'Close').last().click()
  await deliver(page, list)
  await expect(failure).toBeVisible()
  expect(await page.getByText('Failed to create meeting').count()).toBe(0)
})

test('a kit whose first readings hang does not freeze the window, and the meeting starts once it answers', async ({
  application,
  cloud,
}) => {
  const page = await openMeetings(application, cloud)
  await application.command('plugKit', { serialNumber: 'KV-7', delayMs: 5000 })
  await button(page, 'Start New Meeting').click()
  const begun = Date.now()
  while (Date.now() - begun < 3000) {
    const asked = Date.now()
    await page.evaluate(() => undefined)
    expect(Date.now() - asked).toBeLessThan(1000)
  }
  await expect(page.getByText('Device not connected')).toBeVisible()
  await application.command('changeKit', { delayMs: 0 })
  await expect(button(page, 'Allow')).toBeVisible()
})

test('a recording goes on after a short outage; a long one ends it', async ({ application, cloud }) => {
  const page = await record(application, cloud)
  const warning = page.getByText('Network disconnected. Please check your connection.')
  const cutNetwork = async () => {
    cloud.control.online = false
    cutConnections(cloud.control)
    await expect(warning).toBeVisible()
  }
  await cutNetwork()
  const before = framesIn(cloud)
  cloud.control.online = true
  await expect(warning).toBeHidden()
  await expect.poll(() => framesIn(cloud)).toBeGreaterThan(before)

  await page.clock.install()
  await cutNetwork()
  await page.clock.fastForward(61_000)
  await expect(page.getByText('The meeting has ended. Start a new meeting.')).toBeVisible()
})

test('a recording goes on when the computer has slept, though its connection died without a word', async ({
  application,
  cloud,
}) => {
  await record(application, cloud)
  await expect.poll(() => framesIn(cloud)).toBeGreaterThan(50)
  for (const socket of cloud.control.sockets.keys()) socket.pause()
  const heard = framesIn(cloud)
  await application.command('power', 'resume')
  await expect.poll(() => framesIn(cloud)).toBeGreaterThan(heard + 100)
})

test('a recording whose connections die without a word opens others, and says what may be missing', async ({
  application,
  cloud,
}) => {
  const page = await record(application, cloud)
  await expect(page.getByText('Good morning')).toBeVisible()
  for (const socket of cloud.control.sockets.keys()) socket.pause()
  const heard = framesIn(cloud)
  const warning = page.getByText(/^The connection was interrupted. What was said since .+ may be missing.$/)
  await expect(warning).toBeVisible({ timeout: 90_000 })
  expect(framesIn(cloud)).toBeGreaterThan(heard)
  await button(page, 'Got it').click()
  await expect(warning).toBeHidden()
})

test('a recording says that its microphone is in use or pulled out until it hears it or the next one, also after its end', async ({
  application,
  cloud,
}) => {
  /** `plugMicrophones` pulls out all of the page's microphones, or plugs in another one. */
  const page = await startMeeting(application, cloud, () => {
    const { mediaDevices } = navigator
    const open = mediaDevices.getUserMedia.bind(mediaDevices)
    const heard: MediaStream[] = []
    let attached = true
    let inUse = true
    mediaDevices.getUserMedia = async constraints => {
      const stream = await open(constraints)
      if (!attached) throw new DOMException('Requested device not found', 'NotFoundError')
      if (inUse && JSON.stringify(constraints).includes('"exact"'))
        throw new DOMException('Could not start audio source', 'NotReadableError')
      heard.push(stream)
      return stream
    }
    Object.assign(window, {
      plugMicrophones(plugged: boolean) {
        attached = plugged
        const headset = { kind: 'audioinput', deviceId: 'default', label: 'Headset' } as MediaDeviceInfo
        mediaDevices.enumerateDevices = () => Promise.resolve(plugged ? [headset] : [])
        for (const track of plugged ? [] : heard.splice(0).flatMap(stream => stream.getTracks())) {
          track.stop()
          track.dispatchEvent(new Event('ended'))
        }
        mediaDevices.dispatchEvent(new Event('devicechange'))
      },
      useMicrophonesElsewhere(used: boolean) {
        inUse = used
        mediaDevices.dispatchEvent(new Event('devicechange'))
      },
      liveTracks: () =>
        heard.flatMap(stream => stream.getTracks()).filter(track => track.readyState === 'live').length,
    })
  })
  await expect.poll(() => framesIn(cloud)).toBeGreaterThan(50)
  const inUse = page.getByText('Microphone is being used by another application')
  await expect(inUse).toBeVisible()
  await page.evaluate('useMicrophonesElsewhere(false)')
  await expect(inUse).toBeHidden()
  await button(page, 'Open floating window').click()
  const hud = await application.page('#/meeting-hud')
  const warning = page.getByText(/^The microphone was disconnected. What was said since .+ may be missing.$/)
  await page.evaluate('plugMicrophones(false)')
  await expect(warning).toBeVisible()
  await expect(hud.getByText('No microphone')).toBeVisible()
  await page.evaluate('plugMicrophones(true)')
  await expect(warning).toBeHidden()
  await expect(hud.getByText('Recording…')).toBeVisible()
  expect(await page.evaluate('liveTracks()')).toBe(1)

  await page.evaluate('useMicrophonesElsewhere(true)')
  await button(hud, 'Select Microphone').click()
  await hud.getByRole('menuitemradio', { name: 'Default' }).click()
  await expect(inUse).toBeVisible()
  await page.evaluate('useMicrophonesElsewhere(false)')
  await expect(inUse).toBeHidden()

  await page.evaluate('plugMicrophones(false)')
  await expect(warning).toBeVisible()
  await clickToClose(button(hud, 'End meeting'))
  await expect(page.getByText('Meeting ended. Record saved.')).toBeVisible()
  await expect(warning).toBeVisible()
})

test('signing out or closing the window asks first, then ends the meeting and keeps its record', async ({
  application,
  cloud,
}) => {
  let page = await record(application, cloud)
  await expect.poll(() => framesIn(cloud)).toBeGreaterThan(50)
  const [meeting] = liveMeetings(cloud)
  const question = page.getByText('A meeting is being recorded.')
  await signOut(page)
  await expect(question).toBeVisible()
  await button(page, 'Cancel').click()
  await button(page, 'Close').click()
  await expect(question).toBeVisible()
  await button(page, 'Cancel').click()
  await expect(question).toBeHidden()
  await application.command('closeWindow', 1) // by the system's own means
  await expect(question).toBeVisible()
  await button(page, 'Confirm').click()
  const isVisible = async () => (await application.state()).windows[0]?.visible
  await expect.poll(isVisible).toBe(false)
  expect(meeting).toMatchObject({ isRecording: false })

  // Whoever has confirmed the sign-out is signed out, though they close the window before the meeting has ended.
  await application.command('clickTray')
  await section(page, 'Meetings').click()
  await button(page, 'Start New Meeting').click()
  await button(page, 'Got it').click()
  await pickLanguage(page, 'Dutch')
  const order = holdBack(cloud.control, { match: '/asr' })
  for (const socket of cloud.control.sockets.keys()) socket.pause()
  await signOut(page)
  await button(page, 'Confirm').click()
  await application.command('closeWindow', 1)
  for (const socket of cloud.control.sockets.keys()) socket.resume()
  await expect.poll(() => liveMeetings(cloud)).toEqual([])
  await expect(question).toBeVisible()
  order()
  await expect(button(page, 'Sign In')).toBeVisible()
  expect(await isVisible()).toBe(true)

  // Whoever signs out while the meeting is still ending is signed out, and the language that was picked isn't lost.
  await signIn(page)
  await section(page, 'Meetings').click()
  await button(page, 'Start New Meeting').click()
  await button(page, 'Got it').click()
  await pickLanguage(page, 'Dutch')
  const recorded = liveMeetings(cloud)[0]
  cloud.control.faults.push({ match: '/asr-status', delayMs: 1000 })
  for (const socket of cloud.control.sockets.keys()) socket.pause()
  await button(page, 'End Meeting').click()
  await signOut(page)
  await expect(question).toBeVisible()
  for (const socket of cloud.control.sockets.keys()) socket.resume()
  await expect(button(page, 'Sign In')).toBeVisible()
  expect(recorded?.transcript.language).toBe('nl')

  // The next start doesn't find them signed in, though they quit the application before the meeting has ended.
  await signIn(page)
  await section(page, 'Meetings').click()
  await button(page, 'Start New Meeting').click()
  await button(page, 'Got it').click()
  for (const socket of cloud.control.sockets.keys()) socket.pause()
  await signOut(page)
  await button(page, 'Confirm').click()
  await application.quit()
  await expect(button(await application.start(), 'Sign In')).toBeVisible()

  // Nor if the page dies while the meeting's transcript is being ordered, and can't sign out any more.
  page = await application.page()
  await signIn(page)
  await section(page, 'Meetings').click()
  await application.command('plugKit', { serialNumber: 'KV-7' })
  await button(page, 'Start New Meeting').click()
  await button(page, 'Got it').click()
  await pickLanguage(page, 'Dutch')
  holdBack(cloud.control, { match: '/asr-status' })
  await button(page, 'End Meeting').click()
  await expect(page.getByText('Meeting ended. Record saved.')).toBeVisible()
  await signOut(page)
  await expect(button(await application.crash(page), 'Sign In')).toBeVisible()
})

test('the next user finds nothing of a recording that a reload has ended, whose picked language is kept', async ({
  application,
  cloud,
}) => {
  const page = await record(application, cloud)
  await pickLanguage(page, 'Dutch')
  const [left] = liveMeetings(cloud)
  const transcribe = holdJobs(cloud.state.meetings)
  await page.reload()
  const notice = page.getByText('The application was interrupted. The meeting has ended.')
  await expect(notice).toBeVisible()
  await expect.poll(() => left?.transcript.language).toBe('nl')
  transcribe()
  await signOut(page)
  await expect(button(page, 'Sign In')).toBeVisible()

  const noor = addNoor(cloud)
  cloud.state.devices.bound.set(noor.userId, [kitNamed('KV-8')])
  await application.command('unplugKit')
  await application.command('plugKit', { serialNumber: 'KV-8' })
  await signIn(page, noor)
  await section(page, 'Meetings').click()
  await expect(page.getByText('No meetings yet')).toBeVisible()
  await expect(notice).toBeHidden()
  await button(page, 'Start New Meeting').first().click()
  await button(page, 'Got it').click()
  await expect(page.getByText('Good morning')).toBeVisible()
  const [meeting] = liveMeetings(cloud)
  await button(page, 'End Meeting').click()
  await expect.poll(() => meeting?.transcript.status).toBe('COMPLETED')
  expect(meeting).toMatchObject({ owner: noor.email, transcript: { language: 'en' } })
})

test('an expired login lets the recording go on, and ends with it', async ({ application, cloud }) => {
  const page = await record(application, cloud)
  cloud.state.accounts.sessions.clear()
  // The floating window asks the cloud, too, and shares its storage with the page.
  await button(page, 'Open floating window').click()
  const hud = await application.page('#/meeting-hud')
  await askCloud(hud)
  await application.command('restoreWindow', 1)
  await goTo(page, '/settings')
  await page.getByRole('link', { name: 'Back' }).click()
  const warning = page.getByRole('listitem').getByText('Your login has expired. The recording goes on')
  await expect(warning).toBeVisible()
  await section(page, 'AI Hub').click()
  await expect(page.getByRole('alert')).toContainText('Your login has expired')
  await button(page, 'Dismiss').click()
  // A toast that is still fading away takes the same words with it.
  await expect(warning).toHaveCount(0)
  await button(page, 'Files').click()
  const file = { name: 'a.txt', mimeType: 'text/plain', buffer: Buffer.from('Words') }
  await page.locator('input[type=file]').setInputFiles(file)
  await expect(warning).toBeVisible()
  await expect(page.getByText('File upload failed')).toBeHidden()
  await ask(page, 'What was decided?')
  await expect(page.getByRole('article').getByText('Your login has expired')).toBeVisible()
  const heard = framesIn(cloud)
  await expect.poll(() => framesIn(cloud)).toBeGreaterThan(heard + 100)
  const [meeting] = liveMeetings(cloud)
  await application.command('unplugKit')
  await expect(button(page, 'Sign In')).toBeVisible()
  await expect(page.getByText('Your login session has expired. Please sign in again.')).toBeVisible()
  await expect.poll(() => meeting?.isRecording).toBe(false)
})

test('a meeting can be ended, though its kit has been unbound on another computer', async ({
  application,
  cloud,
}) => {
  const page = await record(application, cloud)
  cloud.state.devices.bound.clear()
  await section(page, 'Devices').click()
  await expect(page.getByText('No bound devices')).toBeVisible()
  await section(page, 'Meetings').click()
  await button(page, 'End Meeting').click()
  await expect.poll(() => liveMeetings(cloud)).toEqual([])
})

test('a kit that was bound anew on another computer records', async ({ application, cloud }) => {
  const kit = ownKit(cloud)
  const page = await startSignedIn(application)
  await section(page, 'Meetings').click()
  await application.command('plugKit', { serialNumber: 'KV-7' })
  kit.deviceToken = 'new token'
  cloud.control.faults.push({ match: 'device/list', delayMs: 500 })
  await button(page, 'Start New Meeting').click()
  await button(page, 'Allow').click()
  await button(page, 'Got it').click()
  await expect.poll(() => framesIn(cloud)).toBeGreaterThan(0)
})

test('what was heard, translated or not, stays on the page until the transcript takes its place', async ({
  application,
  cloud,
}) => {
  const page = await record(application, cloud)
  const words = page.getByText('Good morning')
  await expect(words).toBeVisible()
  const tab = (name: string) => page.getByRole('tab', { name }).click()
  const translations = page.locator('.line-translation')
  await tab('Translation')
  await pickLanguage(page, 'English')
  await tab('Summary')
  await tab('Translation')
  await button(page, 'Start Translation').click()
  await tab('Transcript')
  await tab('Translation')
  await expect(translations.first()).toBeVisible()
  await pickLanguage(page, 'Italian')
  await expect(translations.last()).toContainText('[it]')
  await pickLanguage(page, 'English')
  await expect(translations.last()).not.toContainText('[it]')
  // A line was being said when the translation began, and the next one was translated from its start to its end.
  await expect(translations.nth(2)).toBeVisible()
  await tab('Transcript')
  const said = liveMeetings(cloud)[0]?.lines.map(({ text }) => text.en) ?? []
  const shown = page.locator('.line-text:visible')
  await expect.poll(async () => (await shown.allTextContents()).slice(0, said.length)).toEqual(said)
  const transcribe = holdJobs(cloud.state.meetings)
  await button(page, 'End Meeting').click()
  const analyzing = page.getByRole('tabpanel').getByText('Smart analyzing')
  await expect(analyzing).toBeVisible()
  await expect(words).toBeVisible()
  transcribe()
  await expect(analyzing).toBeHidden()
  await expect(words).toBeVisible()
})

test('speech that can’t be translated stays as it is, and a language chosen for its translation is kept', async ({
  application,
  cloud,
}) => {
  cloud.state.meetings.all.clear()
  const connectLines = holdBack(cloud.control, { match: 'SOCKET /halvik-fennaro/voice-processing' })
  const page = await startMeeting(application, cloud)
  await pickLanguage(page, 'Dutch')
  connectLines()
  await expect(page.getByText('[nl] Good morning')).toBeVisible()
  expect(await page.getByText('No more records').count()).toBe(0)
  await page.getByRole('tab', { name: 'Translation' }).click()
  await pickLanguage(page, 'Italian')
  await expect(button(page, 'Start Translation')).toBeDisabled()
  await expect(page.getByText("can't be translated live")).toBeVisible()
  expect(cloud.control.requests).not.toContain('voice-processing subscribe_translation')
  await button(page, 'Open floating window').click()
  const hud = await application.page('#/meeting-hud')
  await expect(button(hud, 'Enable translation')).toBeDisabled()
  await clickToClose(button(hud, 'Restore'))

  const transcribe = holdJobs(cloud.state.meetings)
  const transcripts = () => [...cloud.state.meetings.all.values()].map(({ transcript }) => transcript)
  const list = holdBack(cloud.control, { match: '/sessions/my' })
  await button(page, 'End Meeting').click()
  await expect(page.getByRole('tabpanel').getByText('Smart analyzing')).toBeVisible()
  expect(await page.getByRole('combobox', { name: 'Audio' }).textContent()).toContain('Dutch')
  await expect.poll(transcripts).toMatchObject([{ status: 'UPLOADING', language: 'nl' }])
  list()
  transcribe()
  await expect(page.getByRole('status').getByText('Transcript: Completed')).toBeAttached()
  expect(transcripts()).toMatchObject([{ status: 'COMPLETED', language: 'nl', redone: 0 }])
  await page.getByRole('tab', { name: 'Translation' }).click()
  const translate = holdJobs(cloud.state.meetings)
  await button(page, 'Start Translation').click()
  await expect(page.getByRole('tabpanel').getByText('Smart analyzing')).toBeVisible()
  await expect(page.getByRole('combobox', { name: 'Translate to' })).toContainText('Italian')
  translate()
  await expect(page.locator('.line:visible').first()).toContainText('[it]')
})

test('a crash of the page ends its meeting: the display may go off, and a transcript is awaited', async ({
  application,
  cloud,
}) => {
  const page = await record(application, cloud)
  const isDisplayKeptOn = async () => (await application.state()).isDisplayKeptOn
  expect(await isDisplayKeptOn()).toBe(true)
  const revived = await application.crash(page)
  await expect.poll(isDisplayKeptOn).toBe(false)
  await expect(revived.getByRole('button', { name: /Smart analyzing$/ })).toBeVisible()
})

test('no meeting starts behind a closed window', async ({ application, cloud }) => {
  const page = await askForMeeting(application, cloud)
  await expect(button(page, 'Allow')).toBeVisible()
  await application.command('closeWindow', 1)
  await application.command('clickTray')
  await expect(button(page, 'Allow')).toBeHidden()
  await expect(button(page, 'Start New Meeting')).toBeEnabled()
  expect(liveMeetings(cloud)).toEqual([])
})

test('a meeting ends with the application, also on a slow computer', async ({ application, cloud }) => {
  const page = await record(application, cloud)
  await page.evaluate(() => {
    const beSlow = () => {
      for (const end = performance.now() + 400; performance.now() < end;);
    }
    addEventListener('pagehide', beSlow, { capture: true })
  })
  const [meeting] = liveMeetings(cloud)
  expect(await application.quit()).toBe(0)
  expect(meeting).toMatchObject({ isRecording: false })
})

test('what was heard is there again after the application has ended in a meeting', async ({
  application,
  cloud,
}) => {
  const words = (page: Page) => page.getByText('Good morning')
  await expect(words(await record(application, cloud))).toBeVisible()
  holdJobs(cloud.state.meetings)
  await application.quit()
  const page = await application.start()
  await section(page, 'Meetings').click()
  await expect(words(page)).toBeVisible()
  await expect(page.getByText('The application was interrupted.')).toBeHidden()
})

test('a meeting that the cloud doesn’t confirm as ended may lack its last words', async ({
  application,
  cloud,
}) => {
  const page = await record(application, cloud)
  await expect(page.getByText('Good morning')).toBeVisible()
  for (const socket of cloud.control.sockets.keys()) socket.pause()
  await page.waitForTimeout(6000) // somebody speaks
  await button(page, 'End Meeting').click()
  await expect(page.getByText(/^The connection was interrupted./)).toBeVisible()
})

test('a meeting ends when the computer shuts down', async ({ application, cloud }) => {
  await record(application, cloud)
  const [meeting] = liveMeetings(cloud)
  await application.command('endDesktopSession')
  await expect.poll(() => meeting?.isRecording).toBe(false)
})

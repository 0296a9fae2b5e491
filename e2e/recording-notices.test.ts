import type { Locator, Page } from '@playwright/test'
import { cutConnections } from '../standins/cloud/control'
import { endMeeting } from '../standins/cloud/meetings-live'
import type { Cloud } from '../standins/cloud/server'
import { expect, test, type Application } from './application'
import { button, clickToClose, goTo, openMeetings, section } from './people'

/** Somebody records a call and looks at the other people, not at this window. */
interface Call {
  application: Application
  cloud: Cloud
  page: Page
}

const A_WEEKEND_MS = 60 * 3_600_000
const DAY_AT_END = /[A-Z][a-z]{2} \d+, \d{4}$/

type Texts = (string | RegExp)[]
const INTERRUPTED = /^The connection was interrupted. What was said since .+ may be missing.$/
const SOUND_FAILED = /^Your computer’s sound system was interrupted. What was said since .+ may be missing.$/
const LOGIN_REFUSED = 'Authentication failed. Check your login or sign in again.'
const ENDED = 'Meeting ended: No details provided'
const CRASHED = 'The application was interrupted. The meeting has ended.'

/** The newest recording. The cloud may still wait for an earlier one. */
const live = ({ cloud }: Call) => [...cloud.state.live.values()].at(-1)

async function record(call: Call): Promise<void> {
  const { application, page } = call
  await application.command('plugKit', { serialNumber: 'KV-7' })
  await button(page, 'Start New Meeting').first().click()
  const agree = page.getByRole('dialog').getByRole('button', { name: /^(Allow|Got it)$/ })
  if ((await agree.textContent()) === 'Allow') await agree.click()
  await page.getByRole('dialog').getByRole('button', { name: 'Got it' }).click()
  await goesOn(call)
}

/** Settles when more sound has reached the cloud, and the page says so. */
async function goesOn(call: Call): Promise<void> {
  const heard = () => live(call)?.meeting.sound?.frames.length ?? 0
  const before = heard()
  await expect.poll(heard).toBeGreaterThan(before + 20)
  await expect(call.page.getByText('Recording…')).toBeVisible()
}

const endByHand = ({ page }: Call) => button(page, 'End Meeting').click()

async function rename({ page }: Call, name: string): Promise<void> {
  await page.locator('.row[aria-current]').click({ button: 'right' })
  await page.getByRole('menuitem', { name: 'Rename' }).click()
  await page.getByRole('dialog').getByRole('textbox').fill(name)
  await page.keyboard.press('Enter')
}

function socketsOf({ cloud }: Call, path: 'client' | 'voice-processing') {
  return [...cloud.control.sockets].filter(([, known]) => known.endsWith(path)).map(([socket]) => socket)
}
const say = (call: Call, path: Parameters<typeof socketsOf>[1], message: object) =>
  socketsOf(call, path).forEach(socket => socket.send(JSON.stringify(message)))

async function loseNetwork({ cloud, page }: Call): Promise<void> {
  cloud.control.online = false
  cutConnections(cloud.control)
  await expect(page.getByText('Network disconnected.')).toBeVisible()
}

/** The cloud refuses the page's next connection of this kind. */
async function refuse(call: Call, path: Parameters<typeof socketsOf>[1]): Promise<void> {
  const { faults } = call.cloud.control
  faults.push({ match: `SOCKET /halvik-fennaro/${path}`, code: 2001 })
  socketsOf(call, path).forEach(socket => socket.terminate())
  await expect.poll(() => faults).toEqual([])
}

/** Reads the window in German for a moment. */
async function readInGerman({ page }: Call, told: RegExp[]): Promise<void> {
  await goTo(page, '/settings')
  await page.getByRole('radio', { name: 'Deutsch' }).click()
  await expect(page.locator('.toast [data-title]')).toHaveText(told)
  await page.getByRole('radio', { name: 'English' }).click()
  await goTo(page, '/meetings')
}

/** The notices lie over the meetings' list and the AI Hub, whose last rows and buttons must stay within reach. */
async function reachAllBelow({ page }: Call): Promise<void> {
  await page.locator('.row').last().click({ trial: true })
  await section(page, 'AI Hub').click()
  const left = { x: 8, y: 14 }
  await page
    .getByRole('main')
    .getByRole('button', { name: 'Meetings' })
    .click({ trial: true, position: left })
  await section(page, 'Meetings').click()
}

/** What happens in one recording, and what can be read when somebody looks at the window a minute after its end. */
type Recording = [circumstance: string, happens: (call: Call) => Promise<unknown>, told: Texts]

const INTERRUPTED_RECORDINGS: Recording[] = [
  [
    'nothing is lost while the computer sleeps and the cloud is busy for a moment, nor when the kit is pulled out after the end',
    async call => {
      await call.application.command('power', 'resume')
      await goesOn(call)
      say(call, 'client', { type: 'error', code: 1003 })
      await expect(call.page.getByText('The recording service is busy.')).toBeVisible()
      await goesOn(call)
      await endByHand(call)
      await call.application.command('unplugKit')
      await expect(call.page.getByText('Meeting ended. Record saved.')).toBeVisible()
    },
    [],
  ],
  [
    'network and sound system are away for some seconds, and the login of the live lines is refused',
    async call => {
      const { application, cloud, page } = call
      await loseNetwork(call)
      await page.waitForTimeout(1000)
      cloud.control.online = true
      // A new line tells what has arrived before.
      await expect(page.getByText(INTERRUPTED)).toBeVisible()
      await button(page, 'Open floating window').click()
      const floating = await application.page('#/meeting-hud')
      // That lasts only a moment.
      const stopped = floating.waitForFunction(() => document.body.innerText.includes('Recording stopped…'))
      await page.evaluate('failSoundSystem()')
      await stopped
      await expect(floating.getByText('Recording…')).toBeVisible()
      await clickToClose(button(floating, 'Restore'))
      await refuse(call, 'voice-processing')
      await expect(page.getByText(LOGIN_REFUSED)).toBeVisible()
      await goesOn(call)
      await button(page, 'Hide meeting panel').click()
      await page.locator('.transport-live').click({ trial: true, position: { x: 12, y: 12 } })
      await button(page, 'Show meeting panel').click()
      await readInGerman(call, [/^Authentifizierung/, /^Das Audiosystem .+ war/, /^Die Verbindung war/])
      await endByHand(call)
    },
    [LOGIN_REFUSED, SOUND_FAILED, INTERRUPTED],
  ],
  [
    'the login expires',
    async call => {
      call.cloud.state.accounts.sessions.clear()
      socketsOf(call, 'voice-processing').forEach(socket => socket.terminate())
      await expect(call.page.getByText('Your login has expired. The recording goes on')).toBeVisible()
      await goesOn(call)
      await endByHand(call)
      await expect(button(call.page, 'Sign In')).toBeVisible()
    },
    [],
  ],
]

const ENDED_BY_THE_CLOUD: Recording[] = [
  [
    'the cloud ends it, and the next four',
    async call => {
      const { cloud, page } = call
      const notices = page.locator('.toast')
      const top = async (one: Locator) => (await one.boundingBox())?.y ?? NaN
      for (let ended = 1; ended <= 5; ended++) {
        if (ended > 1) await record(call)
        cloud.state.live.forEach(one => endMeeting(cloud.state, one))
        await expect(notices.filter({ hasText: ENDED })).toHaveCount(ended)
      }
      // Only four notices are shown at once, and the list ends right above them.
      await page.locator('.list').evaluate(list => list.scrollTo(0, list.scrollHeight))
      const room = async () => (await top(notices.nth(3))) - (await top(page.getByText('No more records')))
      await expect.poll(room).toBeLessThan(60)
    },
    Array<string>(5).fill(ENDED),
  ],
  [
    'the cloud ends its live lines',
    async call => say(call, 'voice-processing', { type: 'session_ended', message: 'Maintenance' }),
    ['Meeting ended: Maintenance'],
  ],
  [
    'the cloud can’t go on',
    async call => say(call, 'client', { type: 'error', code: 1003, retryable: false }),
    ['Meeting ended: Operation failed. Please try again.'],
  ],
  [
    'the cloud takes no more sound from this kit, and the user ends it',
    async call => {
      await refuse(call, 'client')
      await expect(call.page.getByText('Recording stopped…')).toBeVisible()
      await call.page.clock.fastForward(3000)
      await endByHand(call)
    },
    [INTERRUPTED, /^Authentication failed: .+ \(2001\)$/],
  ],
]

const ENDED_BY_ITSELF: Recording[] = [
  [
    'the kit is pulled out while somebody speaks',
    async call => {
      live(call)?.listeners.clear() // what is said now doesn't come back as a line
      await call.page.waitForTimeout(3000)
      await call.application.command('unplugKit')
      await rename(call, 'Weekly')
      await expect(call.page.locator('.toast', { hasText: 'Device offline.' })).toContainText('Weekly')
    },
    ['Device offline. Meeting ended automatically.'],
  ],
  [
    'the network is away for more than a minute',
    async call => {
      await loseNetwork(call)
      await call.page.clock.fastForward(61_000)
      call.cloud.control.online = true
    },
    [INTERRUPTED, 'The meeting has ended. Start a new meeting.'],
  ],
  [
    'the page is loaded again',
    ({ application }) => application.command('clickMenuItem', 'View > Reload'),
    [CRASHED],
  ],
  [
    'the page crashes',
    async call => {
      call.page = await call.application.crash(call.page)
      await call.page.clock.install()
    },
    [CRASHED],
  ],
]

/** `failSoundSystem` stops the page's recording as a sound server does that is restarted. */
function holdSoundSystem(): void {
  let recording: AudioContext
  window.AudioContext = class extends AudioContext {
    constructor(options?: AudioContextOptions) {
      super(options)
      recording = this
    }
  }
  const failSoundSystem = async () => {
    await recording.suspend()
    await new Promise(resolve => setTimeout(resolve, 100)) // the last sound is still on its way to the page
    recording.dispatchEvent(new Event('error'))
  }
  Object.assign(window, { failSoundSystem })
}

for (const [what, recordings] of [
  ['has interrupted a recording', INTERRUPTED_RECORDINGS],
  ['the cloud has ended a recording for', ENDED_BY_THE_CLOUD],
  ['has ended a recording by itself', ENDED_BY_ITSELF],
] as const) {
  test(`what ${what} can be read long after it, and nothing else`, async ({ application, cloud }) => {
    test.slow() // several recordings, one after another
    const page = await openMeetings(application, cloud)
    await page.clock.install()
    await page.evaluate(holdSoundSystem)
    const call = { application, cloud, page }
    for (const [circumstance, happens, told] of recordings) {
      await test.step(circumstance, async () => {
        await record(call)
        await happens(call)
        await expect(call.page.locator('.transport-live')).toBeHidden()
        await call.page.clock.fastForward(60_000)
        const notices = call.page.locator('.toast')
        await expect(notices.locator('[data-title]')).toHaveText(told)
        if (told.length > 0) await reachAllBelow(call)
        await call.page.clock.fastForward(A_WEEKEND_MS)
        await expect(notices.locator('[data-description]')).toHaveText(told.map(() => DAY_AT_END))
        const keyboard = button(call.page, 'Start New Meeting').first()
        for (let left = told.length; left > 0; left--) {
          await keyboard.focus()
          // Not the button of a short message, such as that of a request which took the weekend.
          await button(call.page, 'Got it').first().press('Enter')
          await call.page.clock.fastForward(3000) // short messages go meanwhile
          await expect(notices).toHaveCount(left - 1)
          await expect(keyboard).toBeFocused()
        }
      })
    }
  })
}

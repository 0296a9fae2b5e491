import type { Page } from '@playwright/test'
import type { Meeting } from '../standins/cloud/meetings'
import { endMeeting } from '../standins/cloud/meetings-live'
import { holdJobs, transcribe } from '../standins/cloud/meetings-jobs'
import type { Cloud } from '../standins/cloud/server'
import { expect, test, type Application } from './application'
import {
  addNoor,
  button,
  goTo,
  ownKit,
  pickLanguage,
  recordMeeting,
  signIn,
  signOut,
  startMeeting,
  startSignedIn,
} from './people'

/** Whose interface is in one language, and whose meeting in the other. */
const people = {
  'who reads English': {
    buttons: ['Start New Meeting', 'Allow', 'Got it'],
    picks: 'Mandarin Chinese',
    spoken: 'zh',
  },
  'who reads Chinese': { buttons: ['开始新会议', '允许', '我知道了'], picks: 'English', spoken: 'en' },
}

async function end(page: Page): Promise<void> {
  await button(page, 'End Meeting').click()
  await expect(page.getByText('Meeting ended. Record saved.')).toBeVisible()
}

/** Records a meeting and picks another language in it. Until `goOn` is called, the cloud doesn't transcribe. */
async function recordAndPick(
  application: Application,
  cloud: Cloud,
  who: keyof typeof people,
): Promise<{ page: Page; meeting: Meeting; goOn: () => void }> {
  const { buttons, picks } = people[who]
  ownKit(cloud)
  const page = await startSignedIn(application)
  if (who === 'who reads Chinese') {
    await button(page, 'Account').click()
    await page.getByRole('radio', { name: '中文' }).click()
  }
  await goTo(page, '/meetings')
  await recordMeeting(application, page, buttons)
  const live = () => [...cloud.state.live.values()][0]
  await expect.poll(() => live()?.meeting.sound?.frames.length ?? 0).toBeGreaterThan(50)
  const { meeting } = live() ?? {}
  if (!meeting) throw new Error('No meeting is recorded')
  const goOn = holdJobs(cloud.state.meetings)
  await pickLanguage(page, picks)
  return { page, meeting, goOn }
}

async function openMeeting(page: Page, { name }: Meeting): Promise<void> {
  await goTo(page, '/meetings')
  await page.locator('.row').filter({ hasText: name }).click()
}

const picker = (page: Page) => page.getByRole('main').getByRole('combobox')

interface Way {
  who: keyof typeof people
  /** What happens to the page before the cloud has stored the recording. Answers the page that is there afterwards. */
  happens: (page: Page, application: Application, cloud: Cloud) => Promise<Page>
}
const ways: Record<string, Way> = {
  'the application is quit in the recording': {
    who: 'who reads Chinese',
    async happens(_, application) {
      await application.quit()
      return application.start()
    },
  },
  'the page crashes right after the choice': {
    who: 'who reads Chinese',
    async happens(page, application, { state }) {
      const revived = await application.crash(page)
      // Sooner than the cloud would give the recorder up.
      for (const live of state.live.values()) endMeeting(state, live)
      return revived
    },
  },
  'the page is loaded again, since the code of another one didn’t come': {
    who: 'who reads English',
    async happens(page) {
      await end(page)
      await page.route(/GeneralSettings[^/]*\.js/, route => route.abort(), { times: 1 })
      await goTo(page, '/general-settings')
      const loaded = page.waitForEvent('load')
      await button(page, 'Retry').click()
      await loaded
      return page
    },
  },
  'somebody else signs in meanwhile': {
    who: 'who reads English',
    async happens(page, _, cloud) {
      await end(page)
      await signOut(page)
      await signIn(page, addNoor(cloud))
      await expect(button(page, 'Account')).toBeVisible()
      cloud.control.requests.length = 0
      await goTo(page, '/meetings')
      await expect(page.getByText('No meetings yet')).toBeVisible()
      expect(cloud.control.requests.filter(request => request.endsWith('/asr'))).toEqual([])
      await signOut(page)
      await signIn(page)
      await expect(button(page, 'Account')).toBeVisible()
      return page
    },
  },
}

for (const [what, { who, happens }] of Object.entries(ways))
  test(`somebody ${who} gets the transcript in the language that was spoken, though ${what}`, async ({
    application,
    cloud,
  }) => {
    const { spoken } = people[who]
    const { page, meeting, goOn } = await recordAndPick(application, cloud, who)
    cloud.control.faults.push({ match: 'POST /halvik-fennaro/api/sessions', times: 1000, code: 4003 })

    const after = await happens(page, application, cloud)
    await openMeeting(after, meeting)
    await expect(picker(after)).toContainText(spoken === 'zh' ? '中文' : 'English')
    expect(meeting.transcript.language).toBe('')
    cloud.control.faults.length = 0
    await expect.poll(() => meeting.transcript).toMatchObject({ language: spoken, redone: 0 })
    goOn()
    await expect.poll(() => meeting.transcript.status).toBe('COMPLETED')
    await expect(picker(after)).toContainText(spoken === 'zh' ? '中文' : 'English')
  })

test('a transcript that the cloud has begun by itself gives way to one in the picked language', async ({
  application,
  cloud,
}) => {
  const { meeting, goOn } = await recordAndPick(application, cloud, 'who reads Chinese')
  await application.quit()
  await expect.poll(() => meeting.newRecording).toBe('stored')
  transcribe(cloud.state.meetings, meeting, meeting.language)

  const page = await application.start()
  await openMeeting(page, meeting)
  await expect(picker(page)).toContainText('English')
  goOn()
  await expect.poll(() => meeting.transcript).toMatchObject({ status: 'COMPLETED', language: 'en' })
  await expect(page.locator('.line').first()).toContainText('Good morning')
})

test('a picked language that the cloud refuses for good gives way, and its user reads why', async ({
  application,
  cloud,
}) => {
  const page = await startMeeting(application, cloud)
  await pickLanguage(page, 'Mandarin Chinese')
  holdJobs(cloud.state.meetings)
  const orders = 'POST /halvik-fennaro/api/sessions'
  cloud.control.faults.push({ match: orders, code: 4003 }, { match: orders, code: 2003 })
  await end(page)
  await expect(page.getByText('Transcription failed: No permission')).toBeVisible()
  await expect(page.getByRole('main').getByRole('combobox')).toContainText('English')
})

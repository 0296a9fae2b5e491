import type { Page } from '@playwright/test'
import { cutConnections, holdBack } from '../standins/cloud/control'
import { meetingNamed } from '../standins/cloud/meetings'
import { holdJobs } from '../standins/cloud/meetings-jobs'
import type { Cloud } from '../standins/cloud/server'
import { expect, test } from './application'
import { openMeetings, pickLanguage } from './people'

const rows = (page: Page) => page.locator('.row')
const tab = (page: Page, name: string) => page.getByRole('tab', { name, exact: true })
const lines = (page: Page) => page.locator('.line:visible')

/** Takes the internet away until the window has noticed. */
async function breakNetwork(page: Page, { control }: Cloud): Promise<void> {
  control.online = false
  cutConnections(control)
  await expect(page.getByRole('alert')).toBeVisible()
  control.online = true
}

test('a list of meetings that couldn’t be loaded isn’t shown as empty, and is loaded when the network is back', async ({
  application,
  cloud,
}) => {
  cloud.control.faults.push(
    { match: 'user/info', times: 3, httpStatus: 503 },
    { match: 'sessions/my', times: 2, httpStatus: 503 },
  )
  const page = await openMeetings(application, cloud)
  const column = page.getByRole('complementary')
  await expect(column).toContainText('Failed to load Retry')
  await breakNetwork(page, cloud)
  await expect(rows(page)).toHaveCount(cloud.state.meetings.all.size)
})

test('a request whose connection has died is sent again when the network is back', async ({
  application,
  cloud,
}) => {
  cloud.control.faults.push({ match: 'sessions/my', delayMs: 200_000 })
  const page = await openMeetings(application, cloud)
  await expect(page.getByRole('complementary')).toContainText('Loading…')
  cloud.control.online = false
  await expect(page.getByRole('alert')).toBeVisible()
  cloud.control.online = true
  await expect(rows(page)).toHaveCount(cloud.state.meetings.all.size)
})

test('a name can be saved again when the cloud doesn’t answer', async ({ application, cloud }) => {
  const page = await openMeetings(application, cloud)
  const meeting = rows(page).filter({ hasText: 'Customer call' })
  await page.clock.install()
  await meeting.click({ button: 'right' })
  await page.getByRole('menuitem', { name: 'Rename' }).click()
  await page.getByRole('textbox').fill('Brackwater')
  cloud.control.faults.push({ match: '/metadata', delayMs: 200_000 })
  await page.keyboard.press('Enter')
  const save = page.getByRole('dialog').getByRole('button').last()
  await expect.poll(() => cloud.control.faults).toEqual([])
  // What is typed now wouldn't be saved.
  await page.keyboard.type('!')
  await expect(page.getByRole('textbox')).toHaveValue('Brackwater')
  await page.clock.fastForward(61_000)
  await save.click()
  await expect(meeting).toBeHidden()
})

test('a transcription and a translation outlive a break of the network, and are made once', async ({
  application,
  cloud,
}) => {
  const page = await openMeetings(application, cloud)
  const meeting = rows(page).filter({ hasText: 'Customer call' })
  await meeting.click()
  const transcribe = holdJobs(cloud.state.meetings)
  await pickLanguage(page, 'English')
  await expect(page.locator('#meeting-detail-analyzing-tip')).toBeVisible()
  transcribe()
  await breakNetwork(page, cloud)
  await expect(lines(page).first()).toBeVisible()

  await tab(page, 'Translation').click()
  cloud.control.faults.push({ match: 'POST /halvik-fennaro/api/sessions', answerLost: true })
  await pickLanguage(page, 'Italian')
  await breakNetwork(page, cloud)
  await expect(lines(page).first()).toContainText('[it]')
  expect(meetingNamed(cloud.state.meetings, 'Customer call')).toMatchObject({
    transcript: { redone: 0 },
    translation: { redone: 0 },
  })
})

test('the list says when the cloud has finished a meeting that nobody has open', async ({
  application,
  cloud,
}) => {
  const page = await openMeetings(application, cloud)
  const meeting = rows(page).filter({ hasText: 'Customer call' })
  await meeting.click()
  const transcribe = holdJobs(cloud.state.meetings)
  await pickLanguage(page, 'English')
  await expect(meeting).toContainText('Smart analyzing')
  await rows(page).filter({ hasText: 'Rotterdam' }).click()
  transcribe()
  await expect(meeting).not.toContainText('Smart analyzing')
  await meeting.click()
  await expect(lines(page).first()).toBeVisible()
})

test('what was heard can be read while its meeting’s record is loading, or can’t be loaded', async ({
  application,
  cloud,
}) => {
  const page = await openMeetings(application, cloud)
  await expect(rows(page)).toHaveCount(cloud.state.meetings.all.size)
  const { id } = meetingNamed(cloud.state.meetings, 'Customer call')
  const readCache = () => page.evaluate(() => localStorage.getItem('ternwick-meetings'))
  await expect.poll(readCache).toContain(id)
  // As if the meeting had been recorded here.
  await page.addInitScript(recorded => {
    const cache = JSON.parse(localStorage.getItem('ternwick-meetings') ?? '') as {
      state: { meetings: { id: string; heard?: unknown }[] }
    }
    const heard = Array.from({ length: 50 }, (_, at) => ({ id: `${at}`, text: `Sentence ${at}.` }))
    for (const meeting of cache.state.meetings) if (meeting.id === recorded) meeting.heard = heard
    localStorage.setItem('ternwick-meetings', JSON.stringify(cache))
  }, id)
  await page.reload()

  const main = page.getByRole('main')
  const language = main.getByRole('combobox')
  const expectWordsAnd = async (state: string) => {
    await expect(main.getByText(state)).toBeVisible()
    await expect(main.getByText('Sentence 0.')).toBeInViewport()
  }
  cloud.control.faults.push({ match: 'api/sessions/', times: 100, httpStatus: 503 })
  await rows(page).filter({ hasText: 'Customer call' }).click()
  await expectWordsAnd('Failed to load')
  await page.reload()
  await expectWordsAnd('Failed to load')
  await expect(language).toHaveCount(0)

  cloud.control.faults.length = 0
  const sendRecord = holdBack(cloud.control, { match: `api/sessions/${id}` })
  await main.getByRole('button', { name: 'Retry' }).click()
  await expectWordsAnd('Loading…')
  await expect(language).toBeDisabled()
  sendRecord()
  await expectWordsAnd('This meeting has no transcript yet')
  await expect(language).toBeEnabled()
})

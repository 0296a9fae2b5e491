import type { Page } from '@playwright/test'
import { SAMPLE_ACCOUNT } from '../standins/cloud/accounts'
import { holdBack } from '../standins/cloud/control'
import { meetingNamed, newMeeting } from '../standins/cloud/meetings'
import { holdJobs, transcribe } from '../standins/cloud/meetings-jobs'
import { askCloud, deliver, expect, test } from './application'
import { button, openMeetings, ownKit, pickLanguage, recordMeeting, section, startSignedIn } from './people'

const rows = (page: Page) => page.locator('.row')
const row = (page: Page, title: string) => rows(page).filter({ hasText: title })
const tab = (page: Page, name: string) => page.getByRole('tab', { name, exact: true })
const language = (page: Page) => page.getByRole('main').getByRole('combobox')

/** Chooses an item of a listed meeting's menu. */
async function choose(page: Page, title: string, item: string): Promise<void> {
  await row(page, title).click({ button: 'right' })
  await page.getByRole('menuitem', { name: item }).click()
}

/** What each listed meeting is drawn with: React takes a new object whenever it draws an element again. */
const drawnRows = (page: Page) =>
  page.evaluateHandle(() =>
    Array.from(
      document.querySelectorAll('.row'),
      row => Object.entries(row).find(([name]) => name.startsWith('__reactProps'))?.[1] as unknown,
    ),
  )

/** Counts the listed meetings that are drawn again while something is done. */
async function countRedrawn(page: Page, act: () => Promise<unknown>): Promise<number> {
  const before = await drawnRows(page)
  await act()
  return before.evaluate((old, now) => old.filter(row => !now.includes(row)).length, await drawnRows(page))
}

test('meetings are listed page by page, pinned, renamed and deleted', async ({ application, cloud }) => {
  const page = await openMeetings(application, cloud)
  await expect(rows(page)).toHaveCount(cloud.state.meetings.all.size)
  await expect(page.getByText('No more records')).toBeVisible()

  await choose(page, 'Stock check', 'Pin')
  await expect(rows(page).first()).toContainText('Stock check')

  await choose(page, 'Stock check', 'Rename')
  await expect(page.getByRole('textbox')).toBeFocused()
  const longName = 'Stock check 2025, with everything that nobody had counted in the years before'
  await page.keyboard.type(longName)
  await page.keyboard.press('Enter')
  await expect(page.getByText('Meeting name updated')).toBeVisible()
  await expect(rows(page).first()).toContainText(longName)

  await row(page, 'Rotterdam').click()
  await choose(page, 'Stock check', 'Delete')
  await expect(page.getByText('Delete Meeting Record?')).toBeVisible()
  await button(page, 'Delete').click()
  await expect(page.getByText('Meeting record deleted')).toBeVisible()
  await expect(row(page, 'Stock check')).toHaveCount(0)
  await expect(row(page, 'Rotterdam')).toHaveAttribute('aria-current', 'true')
  expect([...cloud.state.meetings.all.values()].map(({ name }) => name)).not.toContain(longName)

  // A meeting that was deleted on another computer says so to whoever opens it, though its text is still here.
  cloud.state.meetings.all.delete(meetingNamed(cloud.state.meetings, 'Quarterly goals').id)
  await row(page, 'Quarterly goals').click()
  await expect(page.getByText('Session not found')).toBeVisible()
  await expect(row(page, 'Quarterly goals')).toHaveCount(0)
})

test('a long list stays whole while a meeting is recorded, and shows the row of the one that is opened', async ({
  application,
  cloud,
}) => {
  const { all } = cloud.state.meetings
  for (let number = 10; number < 50; number++) {
    const meeting = newMeeting({
      owner: SAMPLE_ACCOUNT.email,
      name: `Round ${number}`,
      createdAt: `2024-05-01 08:${number}`,
    })
    all.set(meeting.id, meeting)
  }
  const page = await openMeetings(application, cloud)
  const scrollUntil = (text: string) =>
    expect(async () => {
      await page.locator('.list').evaluate(list => list.scrollTo(0, list.scrollHeight))
      await expect(page.getByText(text)).toBeInViewport({ timeout: 500 })
    }).toPass()
  await expect(page.locator('.line').first()).toBeVisible()
  expect(await countRedrawn(page, () => scrollUntil('Round 40'))).toBe(0)
  const openAnother = async () => {
    await row(page, 'Round 40').click()
    await expect(page.getByRole('main').getByText('Round 40')).toBeVisible()
    await askCloud(page)
  }
  expect(await countRedrawn(page, openAnother)).toBe(2)
  await expect(rows(page).first()).not.toBeInViewport()
  await recordMeeting(application, page)
  const recording = rows(page).filter({ hasText: /Recording$/ })
  await expect(recording).toBeInViewport({ ratio: 1 })

  await choose(page, 'Stock check', 'Pin')
  await expect(rows(page).first()).toContainText('Stock check')
  await choose(page, 'Stock check', 'Unpin')
  await expect(rows(page).first()).not.toContainText('Stock check')
  await row(page, 'Round 37').click()
  await choose(page, 'Round 37', 'Delete')
  await button(page, 'Delete').click()
  await expect(rows(page).first()).toHaveAttribute('aria-current', 'true')
  await expect(row(page, 'Round 36')).toBeInViewport()
  await scrollUntil('No more records')
  await expect(rows(page)).toHaveCount(all.size)

  await row(page, 'Round 12').click()
  await section(page, 'Devices').click()
  await section(page, 'Meetings').click()
  await expect(row(page, 'Round 12')).toBeInViewport({ ratio: 1 })
})

test('a meeting is read as transcript, translation, summary and mind map', async ({ application, cloud }) => {
  const outside = 'https://docks.rotterdam.example/plan'
  const { intel } = meetingNamed(cloud.state.meetings, 'Rotterdam')
  for (const { summary } of intel.values()) summary.content += `\n\n[The dock plan](${outside})`
  const page = await openMeetings(application, cloud)
  await row(page, 'Rotterdam').click()
  await expect(page.getByRole('heading', { name: 'Rotterdam pilot: go or no-go' })).toBeVisible()
  await expect(page.locator('.line').nth(1)).toContainText("Speaker2 00:11I'd move it.")

  await tab(page, 'Translation').click()
  await expect(page.locator('.line:visible').nth(1)).toContainText('我倾向推迟。')

  await tab(page, 'Summary').click()
  await expect(page.locator('.card')).toHaveCount(4)
  await expect(page.getByText('Highlights 1')).toBeVisible()
  await page.getByRole('link', { name: 'The dock plan' }).click()
  await expect.poll(async () => (await application.state()).openedOutside).toEqual([outside])
  await expect(tab(page, 'Summary')).toBeVisible()

  await tab(page, 'Mind map').click()
  const zoom = page.getByRole('toolbar', { name: 'Mind Map Zoom' })
  await button(page, 'Zoom in').click()
  await button(page, 'Zoom in').click()
  await expect(zoom).toContainText('132%')
  await button(page, 'Fit to view').click()
  for (const height of [800, 560]) {
    await page.setViewportSize({ width: 1280, height })
    const tools = await zoom.boundingBox()
    const bottomOfTrees = () =>
      page.locator('.map-content').evaluate(trees => trees.getBoundingClientRect().bottom)
    await expect.poll(bottomOfTrees).toBeLessThan(tools?.y ?? 0)
  }
  await button(page, 'Original size (100%)').click()
  await expect(zoom).toContainText('100%')
  await button(page, 'Hide: Rotterdam pilot').click()
  await expect(page.locator('.map-label')).toHaveText(['Rotterdam pilot'])
})

test('transcript, translation and summary are made when they are asked for', async ({
  application,
  cloud,
}) => {
  const page = await openMeetings(application, cloud)
  await row(page, 'Customer call').click()
  for (const name of ['Transcript', 'Translation', 'Mind map', 'Summary']) {
    await tab(page, name).click()
    await expect(page.getByText('This meeting has no transcript yet')).toBeVisible()
    await expect(language(page)).toHaveText('Select audio language')
  }
  cloud.state.meetings.failingJobs = 1
  const transcribe = holdJobs(cloud.state.meetings)
  await pickLanguage(page, 'English')
  await expect(page.locator('#meeting-detail-analyzing-tip')).toBeVisible()
  await expect(row(page, 'Customer call')).toContainText('Smart analyzing')
  transcribe()
  await button(page, 'Retry').click()
  await expect(page.getByRole('status').getByText('Transcript: Completed')).toBeAttached()
  await expect(button(page, 'Generate Meeting Summary')).toBeVisible()
  await tab(page, 'Transcript').click()
  await expect(page.locator('.line').first()).toBeVisible()

  await tab(page, 'Translation').click()
  await expect(page.getByText('Select a target language')).toBeVisible()
  await pickLanguage(page, 'Italian')
  await expect(page.locator('.line:visible').first()).toContainText('[it]')

  await tab(page, 'Summary').click()
  await button(page, 'Generate Meeting Summary').click()
  await expect(page.locator('.card').first()).toBeVisible()

  // The summary stays until the one in another language is ready, and the chosen language is remembered meanwhile.
  const title = page.getByRole('main').getByRole('heading', { level: 2 })
  const before = await title.innerText()
  const summarize = holdJobs(cloud.state.meetings)
  await pickLanguage(page, 'Italian')
  await expect(page.getByText('Switch language?')).toBeVisible()
  await button(page, 'Confirm').click()
  await expect(language(page)).toContainText('Italiano')
  await expect(title).toHaveText(before)
  await row(page, 'Rotterdam').click()
  await row(page, 'Customer call').click()
  await tab(page, 'Summary').click()
  summarize()
  await expect(title).toContainText('[it]')
})

test('a mind map that is made while another page is open stands in the middle, until the user moves it', async ({
  application,
  cloud,
}) => {
  const page = await openMeetings(application, cloud)
  await row(page, 'Rotterdam').click()
  await tab(page, 'Mind map').click()
  const place = () => page.locator('.map-content').getAttribute('style')
  const move = () => page.locator('.map-root .map-label').first().dragTo(page.locator('.map-tools'))
  await move()
  const draw = holdJobs(cloud.state.meetings)
  await pickLanguage(page, 'Italian')
  await button(page, 'Confirm').click()
  await section(page, 'Devices').click()
  draw()
  await expect(page.locator('.map-root').getByText('[it]').first()).toBeAttached()
  await section(page, 'Meetings').click()
  await askCloud(page)
  const first = await place()
  await button(page, 'Fit to view').click()
  await button(page, 'Original size (100%)').click()
  expect(await place()).toBe(first)

  await move()
  const moved = await place()
  expect(moved).not.toBe(first)
  await button(page, 'Account').click()
  await page.getByRole('radio', { name: 'Deutsch' }).click()
  await section(page, 'Besprechungen').click()
  await askCloud(page)
  expect(await place()).toBe(moved)
})

test('a failed translation can be tried again later, and a summary outlives a new transcript', async ({
  application,
  cloud,
}) => {
  const page = await openMeetings(application, cloud)
  await row(page, 'Rotterdam').click()
  await tab(page, 'Summary').click()
  const title = page.getByRole('main').getByRole('heading', { level: 2 })
  const summary = await title.innerText()

  await tab(page, 'Translation').click()
  cloud.state.meetings.failingJobs = 1
  const translate = holdJobs(cloud.state.meetings)
  await pickLanguage(page, 'Italian')
  await button(page, 'Confirm').click()
  await tab(page, 'Transcript').click()
  await expect(language(page)).toHaveAttribute('aria-disabled', 'true')
  translate()
  await expect(language(page)).not.toHaveAttribute('aria-disabled', 'true')
  await row(page, 'Stock check').click()
  await row(page, 'Rotterdam').click()
  await tab(page, 'Translation').click()
  await button(page, 'Retry').click()
  await expect(page.locator('.line:visible').first()).toContainText('[it]')

  await tab(page, 'Transcript').click()
  await pickLanguage(page, 'French')
  await button(page, 'Confirm').click()
  await expect(page.locator('.line').first()).toContainText('Bonjour')
  await tab(page, 'Summary').click()
  await askCloud(page)
  await expect(title).toHaveText(summary)
  await expect(language(page)).toContainText('English')
})

test('a language that has failed is tried again, though the meeting’s record isn’t there yet', async ({
  application,
  cloud,
}) => {
  const { meetings } = cloud.state
  const meeting = meetingNamed(meetings, 'Rotterdam')
  const page = await openMeetings(application, cloud)
  for (const [name, picks, job] of [
    ['Translation', 'Italian', 'translation'],
    ['Transcript', 'Mandarin Chinese', 'transcript'],
  ] as const) {
    await row(page, 'Rotterdam').click()
    await tab(page, name).click()
    meetings.failingJobs = 1
    await pickLanguage(page, picks)
    await button(page, 'Confirm').click()
    await expect(button(page, 'Retry')).toBeVisible()
    await row(page, 'Stock check').click()
    const sendRecord = holdBack(cloud.control, { match: `GET /halvik-fennaro/api/sessions/${meeting.id}` })
    await row(page, 'Rotterdam').click()
    await tab(page, name).click()
    await button(page, 'Retry').click()
    await expect.poll(() => meeting[job].status).toBe('COMPLETED')
    await deliver(page, sendRecord)
  }
  expect(meeting).toMatchObject({ translation: { to: 'it' }, transcript: { language: 'zh' } })
})

test('a finished translation stays readable when a new transcription fails', async ({
  application,
  cloud,
}) => {
  const page = await openMeetings(application, cloud)
  await row(page, 'Rotterdam').click()
  await expect(page.locator('.line').first()).toBeVisible()
  cloud.state.meetings.failingJobs = 1
  await pickLanguage(page, 'French')
  await button(page, 'Confirm').click()
  await expect(page.getByText('Failed to generate result')).toBeVisible()
  await tab(page, 'Translation').click()
  await expect(page.locator('.line:visible').nth(1)).toContainText('我倾向推迟。')
})

test('what is asked on the meetings page is over when the menu leads to another page', async ({
  application,
  cloud,
}) => {
  const page = await openMeetings(application, cloud)
  await row(page, 'Rotterdam').click()
  await expect(page.locator('.line').first()).toBeVisible()
  const chooseFrench = async () => {
    await language(page).press('Enter')
    await page.getByRole('option', { name: 'French' }).press('Enter')
  }
  for (const [ask, id] of [
    [() => button(page, 'Download Export Package').press('Enter'), '#meeting-download-export-dialog'],
    [chooseFrench, '#meeting-lang-switch-confirm'],
    [() => language(page).press('Enter'), '[role="listbox"]'],
  ] as const) {
    await page.keyboard.press('Tab') // from now on the focus is shown
    await ask()
    await expect(page.locator(id)).toBeVisible()
    await application.command('clickMenuItem', 'Navigate > Dashboard')
    await expect(page.getByRole('heading', { name: 'My Devices' })).toBeFocused()
    await expect(page.locator(id)).toHaveCount(0)
    await section(page, 'Meetings').click()
  }
})

test('a meeting that another computer records shows its transcript as soon as there is one', async ({
  application,
  cloud,
}) => {
  const { meetings } = cloud.state
  const { lines } = meetingNamed(meetings, 'Rotterdam')
  const board = newMeeting({ owner: SAMPLE_ACCOUNT.email, name: 'Board meeting', isRecording: true })
  meetings.all.set(board.id, board)
  const page = await openMeetings(application, cloud)
  await row(page, 'Board meeting').click()
  await expect(page.getByRole('main').getByText('Recording', { exact: true })).toBeVisible()
  Object.assign(board, { isRecording: false, seconds: 60, lines })
  meetings.jobMs = 0 // so that the page never sees it in analysis
  transcribe(meetings, board, 'en')
  await expect(page.locator('.line').first()).toBeVisible({ timeout: 20_000 })
  await expect(button(page, 'play')).toBeVisible()

  // Nobody will transcribe a recording that ended before it had any sound.
  const none = newMeeting({ owner: SAMPLE_ACCOUNT.email, name: 'Nothing' })
  meetings.all.set(none.id, none)
  await choose(page, 'Board meeting', 'Pin')
  await row(page, 'Nothing').click()
  await expect(page.getByText('No speech was detected in this meeting.')).toBeVisible()
})

test('a finished meeting isn’t loaded again and again, though its state has a name of the cloud’s own', async ({
  application,
  cloud,
}) => {
  const { id } = meetingNamed(cloud.state.meetings, 'Customer call')
  const record = { sessionName: 'Customer call', recordingDuration: 600, status: 'ended' }
  const body = JSON.stringify({ code: 0, data: record })
  cloud.control.faults.push({ match: `GET /halvik-fennaro/api/sessions/${id}`, times: 100, body })
  ownKit(cloud)
  const page = await startSignedIn(application)
  await page.clock.install()
  await section(page, 'Meetings').click()
  await row(page, 'Customer call').click()
  await expect(page.getByText('This meeting has no transcript yet')).toBeVisible()
  cloud.control.requests.length = 0
  await page.clock.runFor(30_000)
  await askCloud(page)
  expect(cloud.control.requests.filter(request => request.endsWith(id))).toEqual([])
})

test('an error of one meeting is shown there and on no other meeting', async ({ application, cloud }) => {
  const page = await openMeetings(application, cloud)
  const orders = 'POST /halvik-fennaro/api/sessions'
  const refusal = { match: orders, code: 7103, message: 'No recording available' }
  const toast = page.getByText('Transcription failed')
  await row(page, 'Customer call').click()
  const refuse = holdBack(cloud.control, refusal)
  await pickLanguage(page, 'English')
  await row(page, 'Rotterdam').click()
  await deliver(page, refuse)
  expect(await toast.count()).toBe(0) // now, not when it has gone by itself
  await expect(page.locator('.line').first()).toBeVisible()

  await row(page, 'Customer call').click()
  cloud.control.faults.push(refusal)
  await pickLanguage(page, 'English')
  await expect(toast).toBeVisible()

  // A meeting that couldn't be loaded offers no transcription, since it may already have a transcript.
  cloud.control.faults.push({ match: 'api/sessions/', code: 1002 })
  await row(page, 'Stock check').click()
  await expect(page.getByText('Failed to load')).toBeVisible()
  await expect(language(page)).toHaveCount(0)
  await button(page, 'Retry').click()
  await expect(page.locator('.line').first()).toBeVisible()
})

test('ten thousand lines scroll like ten, and are copied like ten', async ({ application, cloud }) => {
  const stockCheck = meetingNamed(cloud.state.meetings, 'Stock check')
  const { lines } = stockCheck
  const said = (text: string) => ({ at: 0, speaker: '1', text: { en: text } })
  stockCheck.lines = Array.from({ length: 10_000 }, (_, index) => lines[index] ?? said(`Item ${index}.`))
  stockCheck.lines.push(said('The very last line'))
  const goals = meetingNamed(cloud.state.meetings, 'Quarterly goals')
  goals.lines = Array.from({ length: 3000 }, (_, index) => said(`Item ${index}.`))
  const page = await openMeetings(application, cloud)
  await row(page, 'Stock check').click()

  const scroller = page.locator('#meeting-transcript-scroller')
  const drawn = page.locator('.line')
  await expect(drawn.first()).toContainText('Then let us begin.')
  expect(await drawn.count()).toBeLessThan(60)
  await scroller.evaluate(area => area.scrollTo(0, area.scrollHeight))
  await expect(page.getByText('The very last line')).toBeInViewport()
  expect(await drawn.count()).toBeLessThan(60)

  // The transcript is still at the same place after a visit to other tabs and pages.
  const place = await scroller.evaluate(async area => {
    area.scrollTo(0, 100_000)
    // For some frames the list corrects its place by the heights of rows that it hadn't drawn before.
    for (let still = 0, top = 0; still < 10; still++) {
      await new Promise(requestAnimationFrame)
      if (area.scrollTop !== top) still = 0
      top = area.scrollTop
    }
    // The tab is left before the end of this scroll is reported.
    area.scrollBy(0, 1)
    return area.scrollTop
  })
  const firstDrawn = await drawn.first().innerText()
  await tab(page, 'Summary').click()
  await tab(page, 'Transcript').click()
  await expect(drawn.first()).toHaveText(firstDrawn, { useInnerText: true })
  await section(page, 'Devices').click()
  await section(page, 'Meetings').click()
  await expect(drawn.first()).toHaveText(firstDrawn, { useInnerText: true })
  expect(await scroller.evaluate(area => area.scrollTop)).toBe(place)

  // What was scrolled away of a marked passage is copied, too.
  await row(page, 'Quarterly goals').click()
  const copied = async () => {
    await page.keyboard.press('Control+C')
    await choose(page, 'Quarterly goals', 'Rename')
    await expect(page.getByRole('textbox')).toBeFocused()
    await page.keyboard.press('Control+V')
    const text = await page.getByRole('textbox').inputValue()
    await page.keyboard.press('Escape')
    return text.match(/Item \d+/g)
  }
  const items = (first: number, last: number) =>
    Array.from({ length: last - first + 1 }, (_, index) => `Item ${first + index}`)
  await page.getByText('Item 2.', { exact: true }).click({ position: { x: 1, y: 8 } })
  await scroller.evaluate(area => area.scrollTo(0, area.scrollHeight))
  await page.getByText('Item 2990.').click({ modifiers: ['Shift'], position: { x: 300, y: 8 } })
  expect(await copied()).toEqual(items(2, 2990))
  await page.keyboard.press('Control+A')
  expect(await copied()).toEqual(items(0, 2999))
})

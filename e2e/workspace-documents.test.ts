import type { Page } from '@playwright/test'
import { holdBack } from '../standins/cloud/control'
import { holdJobs } from '../standins/cloud/meetings-jobs'
import { deliver, expect, test } from './application'
import { ask, button, composer, openWorkspace, tickMeetings } from './people'

async function changeTemplate(page: Page, name: string): Promise<void> {
  await button(page, 'Change template').click()
  await page.getByRole('radio', { name }).click()
  await button(page, 'Apply template').click()
}

test('an answer names its sources, and each leads to its meeting', async ({ application, cloud }) => {
  const page = await openWorkspace(application, cloud)
  await tickMeetings(page, 'Quarterly goals', '冷库')
  const answer = holdJobs(cloud.state.meetings)
  await ask(page, 'What was decided?')
  await expect(page.getByText('Generating…')).toBeVisible()
  answer()
  await expect(page.getByText('References for this query')).toBeVisible()
  // The text stands there twice: the second time is for screen readers.
  await expect(page.getByText('Cold store 3 closes from 1 to 4 May').first()).toBeVisible()
  await expect(button(page, 'Regenerate')).toBeEnabled()
  await expect(button(page, 'Meetings').last()).toBeVisible() // nothing is ticked for the next question

  await button(page, '[4]').click()
  const drawer = page.getByRole('dialog', { name: 'Source details' })
  await expect(drawer).toContainText('三号冷库改造周会')
  await drawer.getByRole('button', { name: 'Source 1' }).click()
  await expect(drawer).toContainText('Quarterly goals, logistics')
  await page.keyboard.press('Escape')
  await expect(drawer).toBeHidden()
  await expect(button(page, '[4]')).toBeFocused()

  // As in an old conversation, whose meetings aren't listed yet.
  await page.addInitScript(() => localStorage.removeItem('ternwick-meetings'))
  const list = holdBack(cloud.control, { match: '/sessions/my' })
  await page.reload()
  const openMeeting = button(page, 'Open transcript / meeting details')
  await button(page, '[4]').click()
  await openMeeting.click()
  await drawer.getByRole('button', { name: 'Source 1' }).click()
  await deliver(page, list)
  await expect(drawer).toContainText('Quarterly goals, logistics')
  await drawer.getByRole('button', { name: 'Source 4' }).click()
  await openMeeting.click()
  await expect(page.getByRole('heading', { name: '三号冷库改造周会' })).toBeVisible()
})

test('a report and slides are planned, outlined and written out of a meeting and a file', async ({
  application,
  cloud,
}) => {
  const page = await openWorkspace(application, cloud)
  await button(page, 'Files').click()
  const upload = (name: string, text = 'Two trainers come from Antwerp.') =>
    page
      .locator('input[type=file]')
      .setInputFiles({ name, mimeType: 'text/plain', buffer: Buffer.from(text) })
  await upload('deck.key')
  await expect(page.getByText('This file format is not supported')).toBeVisible()
  const takeFile = holdBack(cloud.control, { match: '/files' })
  await upload('TRAINING.TXT')
  await button(page, "Help me plan today's work").click()
  await expect(composer(page)).toHaveValue("Help me plan today's work")
  takeFile()
  await expect(button(page, 'References · 1 file')).toBeVisible()
  await tickMeetings(page, 'Rotterdam pilot')
  await ask(page, 'Write the weekly report and make 6 slides.')
  await expect(button(page, 'Start')).toBeEnabled()
  await ask(page, "Help me plan today's work")
  await expect(page.getByRole('article').last()).toContainText('a day has room')
  await button(page, 'Start').click()
  await expect(page.getByText('Needs confirmation')).toHaveCount(2)

  const outline = page.locator('section', {
    has: page.getByRole('heading', { name: 'Outline of the report' }),
  })
  await outline.getByRole('checkbox').nth(2).uncheck()
  const title = outline.getByRole('textbox').first()
  await title.press('Home')
  await title.pressSequentially('My ')
  await expect(title).toHaveValue('My Overview of the week')
  const answerAgain = holdJobs(cloud.state.meetings)
  await button(page, 'Regenerate').click()
  await expect(page.getByText('Generating…')).toBeVisible()
  await expect(title).toHaveValue('My Overview of the week')
  answerAgain()
  await expect(button(page, 'Regenerate')).toBeEnabled()
  await page.reload()
  await expect(title).toHaveValue('My Overview of the week')
  await button(page, 'Generate').click()
  await button(page, 'Expand content').click()
  const report = page.locator('.result-text')
  await expect(report).toContainText('Two trainers come from Antwerp')
  await expect(report.getByRole('heading', { name: 'Risks and problems' })).toBeVisible()
  await expect(report.getByRole('heading', { name: 'Decisions' })).toBeHidden()
  await button(page, 'Copy result').click()
  await expect(page.getByText('Copied')).toBeVisible()

  await changeTemplate(page, 'Risks in depth')
  await expect(page.getByRole('heading', { name: 'Outline for 8 slides' })).toBeVisible()
  const themes = page.getByRole('dialog', { name: 'Choose a presentation theme' })
  cloud.control.faults.push({ match: '/ppt/themes', code: 5000 })
  await button(page, 'Choose theme and generate').click()
  await expect(themes).toContainText('Themes could not be loaded.')
  await themes.getByRole('button', { name: 'Cancel' }).click()
  const sendThemes = holdBack(cloud.control, { match: '/ppt/themes' })
  await button(page, 'Choose theme and generate').click()
  await expect(themes).toContainText('Loading themes…')
  await expect(themes).not.toContainText('Themes could not be loaded.')
  sendThemes()
  await page.getByRole('searchbox').fill('blue')
  await page.getByRole('radio', { name: 'Blueprint' }).click()
  await button(page, 'Generate with this theme').click()
  await expect(page.getByRole('link', { name: 'Download Presentation' })).toBeVisible()
  await expect(page.getByText('Completed')).toHaveCount(2)
})

test('a report is written from the template that was chosen last, however slow the cloud is', async ({
  application,
  cloud,
}) => {
  const page = await openWorkspace(application, cloud)
  await ask(page, 'Write the weekly report.')
  await button(page, 'Start').click()
  cloud.control.faults.push({ match: '/apply-template', httpStatus: 502 })
  await changeTemplate(page, 'Risk review')
  await page.getByRole('checkbox', { name: 'Resolved' }).uncheck()
  cloud.state.meetings.failingJobs = 1
  await button(page, 'Generate').click()
  await expect(button(page, 'Retry')).toBeEnabled()
  await page.reload()
  await expect(page.getByText('Current template: Risk review')).toBeVisible()
  await expect(page.getByRole('checkbox', { name: 'Resolved' })).not.toBeChecked()

  const answer = holdBack(cloud.control, { match: '/apply-template' })
  await changeTemplate(page, 'Daily report')
  await expect(page.getByText('Changing template…')).toBeVisible()
  for (const name of ['Generate', 'Change template', 'Retry']) await expect(button(page, name)).toBeDisabled()
  await expect(page.getByRole('checkbox', { name: 'Resolved' })).toBeDisabled()
  await ask(page, "Help me plan today's work")
  await expect(page.getByRole('article').last()).toContainText('a day has room')
  await expect(button(page, 'Regenerate')).toBeEnabled()
  await expect(button(page, 'Retry')).toBeDisabled()
  answer()
  await expect(page.getByText('Current template: Daily report')).toBeVisible()
  await button(page, 'Retry').click()
  await button(page, 'Expand content').click()
  await expect(page.locator('.result-text').getByRole('heading')).toHaveText([
    'Done today',
    'In progress',
    'Blockers',
    'Plan for tomorrow',
    'Where help is needed',
  ])
})

test('after a reload “Run again” repeats the report that was at work, not the last one', async ({
  application,
  cloud,
}) => {
  const page = await openWorkspace(application, cloud)
  await ask(page, '写周报，再做6页幻灯片。')
  await expect(button(page, 'Start')).toBeEnabled()
  const [talk] = cloud.state.workspace.conversations.values()
  const messages = (role: string) => talk?.messages.filter(message => message.role === role) ?? []
  const [plan] = messages('task_understanding')
  for (const task of plan?.tasks ?? []) task.type = 'report'
  await button(page, 'Start').click()
  await expect(button(page, 'Generate')).toHaveCount(2)
  const finish = holdJobs(cloud.state.meetings)
  await button(page, 'Generate').first().click()
  await expect(page.getByText('Reading meeting data')).toBeVisible()

  // The cloud may name the plan in which the outline stands, and the task.
  const [run] = [...cloud.state.workspace.runs.values()].slice(-1)
  if (run && plan) Object.assign(run, { about: plan, status: 'interrupted' })
  await page.reload()
  await button(page, 'Run again').click()
  finish()
  await expect(button(page, 'Copy result')).toBeVisible()
  await expect(button(page, 'Generate')).toBeEnabled()
  const reported = new Set(messages('report_result').map(({ parentMessageId }) => parentMessageId))
  expect([...reported]).toEqual([messages('report_outline')[0]?.id])
})

test('an outline that is back at its first template keeps its pages, whatever comes', async ({
  application,
  cloud,
}) => {
  const page = await openWorkspace(application, cloud)
  const heading = page.getByRole('heading', { name: '6页PPT大纲' })
  await ask(page, '做3页幻灯片。')
  await button(page, 'Start').click()
  await expect(page.getByRole('heading', { name: '3页PPT大纲' })).toBeVisible()
  await changeTemplate(page, 'Risks in depth')
  await expect(page.getByRole('heading', { name: '8页PPT大纲' })).toBeVisible()
  await changeTemplate(page, 'Project status')
  await expect(heading).toBeVisible()
  await ask(page, '帮我安排今天的工作')
  await expect(page.getByRole('article').last()).toContainText('1件大事')
  await expect(button(page, 'Regenerate')).toBeEnabled()
  await expect(heading).toBeVisible()

  cloud.state.meetings.failingJobs = 1
  await button(page, 'Choose theme and generate').click()
  await button(page, 'Generate with this theme').click()
  await expect(button(page, 'Retry')).toBeEnabled()
  await page.reload()
  await expect(heading).toBeVisible()
  await button(page, 'Retry').click()
  await expect(page.getByRole('link', { name: 'Download Presentation' })).toBeVisible()
  await expect(heading).toBeVisible()
})

test('a report or slides that the user has made scroll into view, with the keyboard and with the mouse', async ({
  application,
  cloud,
}) => {
  const page = await openWorkspace(application, cloud)
  await fetch(`${cloud.url}/control/conversation`, { method: 'POST', body: '{"oldMessages": 20}' })
  await page.reload()
  await expect(page.getByText('Answer 10', { exact: true })).toBeInViewport()
  await tickMeetings(page, 'Rotterdam pilot')
  await ask(page, 'Write the weekly report and make 6 slides.')
  await button(page, 'Start').press('Enter')
  await expect(composer(page)).toBeFocused()
  await button(page, 'Choose theme and generate').click()
  await button(page, 'Generate with this theme').click()
  await expect(page.getByText('Completed')).toBeInViewport()
})

test('whoever orders slides with the mouse and types on writes the next question, and changes no other outline', async ({
  application,
  cloud,
}) => {
  const page = await openWorkspace(application, cloud)
  await ask(page, '写周报，再做6页幻灯片。')
  await expect(button(page, 'Start')).toBeEnabled()
  // So that the report's outline follows the button that goes.
  for (const { messages } of cloud.state.workspace.conversations.values())
    for (const { tasks } of messages) tasks?.reverse()
  await page.reload()
  await button(page, 'Start').click()
  await expect(button(page, 'Generate')).toBeEnabled()
  await page.locator('.messages').hover()
  await page.mouse.wheel(0, -1000)
  await expect(button(page, 'Scroll to bottom')).toBeVisible()
  await button(page, 'Choose theme and generate').click()
  await button(page, 'Generate with this theme').click()
  await expect(page.getByRole('dialog')).toBeHidden()
  await page.keyboard.type('谁来通知 Mira ？')
  await expect(composer(page)).toHaveValue('谁来通知 Mira ？')
  await expect(page.getByRole('checkbox', { checked: false })).toHaveCount(0)
  await expect(page.getByRole('link', { name: 'Download Presentation' })).toBeVisible()
})

test('the reader goes back in a long conversation without losing their place', async ({
  application,
  cloud,
}) => {
  const page = await openWorkspace(application, cloud)
  await fetch(`${cloud.url}/control/conversation`, { method: 'POST', body: '{"oldMessages": 120}' })
  await page.reload()
  await expect(page.getByText('Answer 60')).toBeInViewport()
  const first = page.getByText('Question 36', { exact: true })
  // Whoever goes back doesn't stop while older messages are on their way.
  await page.locator('.messages').evaluate(list => {
    const goOn = () => requestAnimationFrame(() => list.parentElement?.scrollBy(0, 1))
    new MutationObserver(goOn).observe(list, { childList: true })
  })
  await first.scrollIntoViewIfNeeded()
  await expect(page.getByText('Question 20', { exact: true })).toBeAttached()
  await expect(first).toBeInViewport()
  await button(page, 'Scroll to bottom').click()
  await expect(page.getByText('Answer 60')).toBeInViewport()
  await expect(button(page, 'Scroll to bottom')).toBeHidden()

  // Answers that take longer to draw than a frame lasts come while the wheel still turns.
  for (const { messages } of cloud.state.workspace.conversations.values())
    for (const message of messages)
      if (message.role === 'assistant') message.content += '\n- **时间：**5~7天'.repeat(300)
  await page.locator('.messages').evaluate(list => {
    const turn = () => {
      list.parentElement?.scrollBy(0, -100)
      requestAnimationFrame(turn)
    }
    turn()
  })
  await expect(page.getByText('Question 1', { exact: true })).toBeAttached()
})

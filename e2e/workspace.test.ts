import type { Page } from '@playwright/test'
import { holdBack } from '../standins/cloud/control'
import { holdJobs } from '../standins/cloud/meetings-jobs'
import type { Cloud } from '../standins/cloud/server'
import { deliver, expect, test } from './application'
import {
  addNoor,
  ask,
  button,
  composer,
  kitNamed,
  openWorkspace,
  recordMeeting,
  section,
  signIn,
  signOut,
  tickMeetings,
} from './people'

test('an answer grows, and what is typed stays, whatever happens meanwhile', async ({
  application,
  cloud,
}) => {
  const page = await openWorkspace(application, cloud)
  const answerFirst = holdJobs(cloud.state.meetings)
  await button(page, "Help me plan today's work").click()
  await expect(page.getByText('Generating…')).toBeVisible()
  await ask(page, 'And tomorrow?')
  await expect(composer(page)).toHaveValue('And tomorrow?')
  answerFirst()

  const answer = page.getByRole('article').nth(1)
  await expect(answer).toContainText('a day has room')
  await expect(button(page, 'Send')).toBeVisible()
  const whole = await answer.textContent()
  await section(page, 'Devices').click()
  await section(page, 'AI Hub').click()
  await expect(composer(page)).toHaveValue('And tomorrow?')
  await expect(page.getByRole('article')).toHaveCount(2)
  await expect(answer).toHaveText(whole ?? '')

  cloud.control.faults.push({ match: '/ask', httpStatus: 502 })
  await tickMeetings(page, 'Quarterly goals')
  await button(page, 'Send').click()
  await expect(page.getByText('Your input was preserved')).toBeVisible()
  await composer(page).fill('And then?')
  await tickMeetings(page, 'Rotterdam pilot')
  await page.reload()
  await expect(page.getByRole('article')).toHaveCount(2)
  await expect(composer(page)).toHaveValue('And tomorrow?\nAnd then?')
  await expect(button(page, 'References · 2 meetings')).toBeVisible()

  cloud.state.accounts.sessions.clear()
  await section(page, 'Devices').click()
  await signIn(page) // the cloud has refused the login
  await section(page, 'AI Hub').click()
  await expect(composer(page)).toHaveValue('And tomorrow?\nAnd then?')
  await expect(button(page, 'References · 2 meetings')).toBeVisible()
  await expect(page.getByRole('article')).toHaveCount(2)
})

/** Starts the weekly report. Its outline isn't finished before the returned function is called. */
async function startReport(page: Page, { state }: Cloud): Promise<() => void> {
  await ask(page, 'Write the weekly report.')
  await expect(button(page, 'Start')).toBeEnabled()
  const finish = holdJobs(state.meetings)
  await button(page, 'Start').click()
  await expect(page.getByText('Reading meeting data')).toBeVisible()
  return finish
}

test('a report outlives reloads and a stream that keeps breaking', async ({ application, cloud }) => {
  const page = await openWorkspace(application, cloud)
  const finish = await startReport(page, cloud)
  const sendMessages = holdBack(cloud.control, { match: '/messages', times: 2 })
  cloud.control.faults.push({ match: '/stream', cutAfterBytes: 1, times: 3 })
  await page.reload()
  await page.reload()
  await expect(page.getByText('Restoring conversation…')).toBeVisible()
  sendMessages()
  await expect(page.getByText('Reading meeting data')).toBeVisible()
  await expect(page.getByText('Task stream disconnected. Reconnecting…')).toBeVisible()
  await expect(page.getByText('Task stream interrupted. You can reconnect.')).toBeVisible()
  await button(page, 'Reconnect').click()
  await expect(page.getByText('Task stream interrupted')).toBeHidden()
  finish()
  await expect(page.getByText('Needs confirmation')).toBeVisible()
})

test('a report goes on when the network returns', async ({ application, cloud }) => {
  const page = await openWorkspace(application, cloud)
  const finish = await startReport(page, cloud)
  cloud.control.online = false
  await expect(page.getByText('Task stream interrupted. You can reconnect.')).toBeVisible()
  await page.reload()
  await button(page, 'Stop generating').click()
  await expect(page.getByText('The task could not be stopped')).toBeVisible()
  await expect(page.getByRole('alert').getByRole('button', { name: 'Retry' })).toBeVisible()
  cloud.control.online = true
  finish()
  await expect(page.getByText('Needs confirmation')).toBeVisible()
})

test('a plan that the cloud is carrying out isn’t offered for a start when the application comes back', async ({
  application,
  cloud,
}) => {
  let page = await openWorkspace(application, cloud)
  await ask(page, '写周报')
  await expect(button(page, 'Start')).toBeEnabled()
  const finish = holdJobs(cloud.state.meetings)
  await button(page, 'Start').click()
  await expect(page.getByText('Reading meeting data')).toBeVisible()
  await application.quit()
  page = await application.start()
  await section(page, 'AI Hub').click()
  await expect(page.getByText('Running', { exact: true })).toBeVisible()
  await expect(button(page, 'Start')).toBeHidden()

  finish()
  const made = () =>
    [...cloud.state.workspace.conversations.values()]
      .flatMap(({ messages }) => messages)
      .map(({ role }) => role)
  await expect.poll(made).toContain('report_outline')
  await section(page, 'Devices').click()
  await section(page, 'AI Hub').click()
  await expect(page.getByText('Needs confirmation')).toHaveCount(1)
})

test('a plan that was stopped can be started again, until the user puts away what it has brought', async ({
  application,
  cloud,
}) => {
  const page = await openWorkspace(application, cloud)
  const goOn = await startReport(page, cloud)
  const stop = holdBack(cloud.control, { match: '/cancel' })
  await button(page, 'Stop generating').click()
  await deliver(page, stop)
  goOn()
  await expect(button(page, 'Start')).toBeEnabled()
  await page.reload()
  const start = holdBack(cloud.control, { match: '/tasks/confirm' })
  await button(page, 'Start').click()
  await expect(page.getByText('Running', { exact: true })).toBeVisible()
  start()
  await expect(button(page, 'Generate')).toBeEnabled()
  await button(page, 'Cancel').click()
  await expect(page.getByText('Cancelled')).toBeVisible()
  await expect(button(page, 'Start')).toBeHidden()
})

test('a stopped task doesn’t seem to run while another question is answered', async ({
  application,
  cloud,
}) => {
  const page = await openWorkspace(application, cloud)
  const finish = holdJobs(cloud.state.meetings)
  await ask(page, '直接写周报')
  await expect(page.getByText('Generating…')).toBeVisible()
  finish()
  await expect(page.getByText('Reading meeting data')).toBeVisible()
  await button(page, 'Stop generating').click()
  await expect(page.getByText('Cancelled')).toBeVisible()
  // The cloud needn't note that a task was stopped.
  for (const { messages } of cloud.state.workspace.conversations.values())
    for (const task of messages.flatMap(({ tasks = [] }) => tasks)) task.status = 'pending'
  await page.reload()
  await expect(page.getByText('Waiting', { exact: true })).toBeVisible()
  const answer = holdJobs(cloud.state.meetings)
  await ask(page, '帮我安排今天的工作')
  await expect(page.getByText('Generating…')).toBeVisible()
  await expect(page.getByText('Waiting', { exact: true })).toBeVisible()
  answer()
})

test('a question is stopped before its answer begins, and the next question gets its own answer', async ({
  application,
  cloud,
}) => {
  const page = await openWorkspace(application, cloud)
  const answer = holdBack(cloud.control, { match: '/ask' })
  await ask(page, 'How should I prioritize a task list?')
  await button(page, 'Stop generating').click()
  const note = 'Stop requested. Waiting for the task to be created…'
  await expect(page.getByRole('paragraph').filter({ hasText: note })).toBeVisible()
  answer()
  await ask(page, "Help me plan today's work")
  await expect(page.getByText('The task was stopped')).toBeVisible()
  await expect(page.getByText('a day has room')).toBeVisible()
  await expect(page.getByText('Sort twice')).toBeHidden()

  // The cloud stops nothing now, and so its answer comes.
  await expect(button(page, 'Regenerate')).toBeEnabled()
  cloud.control.faults.push({ match: '/cancel', httpStatus: 502, times: 3 })
  const answerAll = holdBack(cloud.control, { match: '/ask' })
  await ask(page, 'How should I prioritize a task list?')
  await button(page, 'Stop generating').click()
  answerAll()
  await expect(page.getByRole('article').last()).toContainText('Sort twice')
})

test('a run that the cloud has forgotten doesn’t keep the next question back', async ({
  application,
  cloud,
}) => {
  const page = await openWorkspace(application, cloud)
  const answer = holdJobs(cloud.state.meetings)
  await ask(page, '这周的任务先做哪个？')
  await expect(page.getByText('Generating…')).toBeVisible()
  // The cloud neither tells of the run nor stops it, but a stream can still be opened, and stays silent.
  cloud.control.faults.push({ match: '/stream', times: 99 }, { match: '/tasks/', code: 1001, times: 99 })
  await button(page, 'Stop generating').click()
  await expect(page.getByText('The task could not be stopped')).toBeVisible()
  await composer(page).fill('帮我安排今天的工作')
  await button(page, 'Send').click()
  cloud.control.faults.length = 0
  answer()
  await expect(page.getByRole('article').last()).toContainText('1件大事')
})

test('a new conversation shows its welcome from the beginning, and gets the question that was waiting for it', async ({
  application,
  cloud,
}) => {
  const page = await openWorkspace(application, cloud)
  await page.setViewportSize({ width: 1050, height: 560 })
  await ask(page, "Help me plan today's work")
  await expect(page.getByText('a day has room')).toBeVisible()
  await expect(button(page, 'Regenerate')).toBeEnabled()
  const create = holdBack(cloud.control, {
    match: 'POST /halvik-fennaro/api/meeting-workspace/conversations',
  })
  await tickMeetings(page, '冷库')
  await button(page, 'New conversation').click()
  const question = 'What was decided?'
  await tickMeetings(page, 'Quarterly goals')
  await ask(page, question)
  await expect(composer(page)).toHaveValue(question)
  await button(page, 'Files').click()
  await expect(button(page, 'Drop files here or click to browse')).toBeDisabled()
  create()
  await expect(page.getByText("Hi, I'm your AI Hub assistant")).toBeInViewport({ ratio: 1 })
  await expect(button(page, 'References · 1 meeting')).toBeVisible()
  await button(page, 'Send').click()
  await expect(page.getByRole('article').last()).toContainText('Quarterly goals')
})

test('each question tells of the meetings that were ticked for it, also if its panel was open before', async ({
  application,
  cloud,
}) => {
  const page = await openWorkspace(application, cloud)
  const take = holdBack(cloud.control, { match: '/ask' })
  await tickMeetings(page, 'Quarterly goals')
  await ask(page, 'What was decided?')
  await button(page, 'References · 1 meeting').click()
  await deliver(page, take)
  await page.getByRole('checkbox', { name: 'Rotterdam pilot' }).check()
  for (const question of ['And here?', "Help me plan today's work"]) {
    await expect(button(page, 'Regenerate').last()).toBeEnabled()
    await ask(page, question)
    await expect(page.getByText(question)).toBeVisible()
  }
  const asked = () =>
    [...cloud.state.workspace.conversations.values()]
      .flatMap(({ messages }) => messages)
      .flatMap(({ temporaryReference }) => temporaryReference?.mode ?? [])
  await expect.poll(asked).toEqual(['meetings', 'meetings', 'none'])
})

test('on a notebook’s enlarged page every meeting can be ticked for a question', async ({
  application,
  cloud,
}) => {
  const page = await openWorkspace(application, cloud)
  await page.setViewportSize({ width: 1366, height: 728 })
  for (let step = 0; step < 10; step++) await application.command('clickMenuItem', 'View > Zoom In')
  await button(page, 'Meetings').last().click()
  await page.getByRole('checkbox').first().check()
  await page.getByRole('checkbox').last().check()
  await button(page, 'Close references panel').click()
  await expect(button(page, 'References · 2 meetings')).toBeVisible()
})

test('a meeting that was deleted isn’t ticked any more, though the window was reloaded meanwhile', async ({
  application,
  cloud,
}) => {
  const page = await openWorkspace(application, cloud)
  await tickMeetings(page, 'Quarterly goals', '冷库')
  await section(page, 'Meetings').click()
  await page.reload()
  await page.locator('.row').filter({ hasText: '冷库' }).click({ button: 'right' })
  await page.getByRole('menuitem', { name: 'Delete' }).click()
  await button(page, 'Delete').click()
  await expect(page.getByText('Meeting record deleted')).toBeVisible()
  await section(page, 'AI Hub').click()
  await expect(button(page, 'References · 1 meeting')).toBeVisible()
  await ask(page, '会上决定了什么？')
  await expect(button(page, 'Regenerate')).toBeEnabled()
})

test('a file lies in the conversation in which it is asked about', async ({ application, cloud }) => {
  const page = await openWorkspace(application, cloud)
  await ask(page, "Help me plan today's work")
  await expect(button(page, 'Regenerate')).toBeEnabled()
  // The cloud has created a new conversation, but the page doesn't learn of it.
  const match = 'POST /halvik-fennaro/api/meeting-workspace/conversations'
  cloud.control.faults.push({ match, answerLost: true, times: 8 })
  await button(page, 'New conversation').click()
  await expect(page.getByText('Network error')).toBeVisible()
  cloud.control.faults.length = 0

  await button(page, 'Files').click()
  const files = ['Two trainers come from Antwerp.', 'Nobody comes from Ghent.'].map((text, at) => ({
    name: `${at}.txt`,
    mimeType: 'text/plain',
    buffer: Buffer.from(text),
  }))
  await page.locator('input[type=file]').setInputFiles(files)
  await expect(button(page, 'References · 2 files')).toBeVisible()
  cloud.control.faults.push({ match: '/ask', httpStatus: 502 })
  await ask(page, 'Where do the trainers come from?')
  await expect(page.getByText('Your input was preserved')).toBeVisible()
  await button(page, 'References · 2 files').click()
  await button(page, 'Remove file 1.txt').click()
  await expect(button(page, 'References · 1 file')).toBeVisible()
  await button(page, 'Close references panel').click()
  await button(page, 'Retry').click()
  await expect(page.getByRole('article').last()).toContainText('Antwerp')
})

test('each kit keeps its conversation, with its reports, though another kit is bound and used', async ({
  application,
  cloud,
}) => {
  let page = await openWorkspace(application, cloud)
  await ask(page, '直接写周报')
  await button(page, 'Generate').click()
  const report = button(page, 'Copy result')
  await expect(report).toBeVisible()

  await section(page, 'Devices').click()
  await application.command('plugKit', { serialNumber: 'KV-8' })
  await button(page, 'Add Device').click()
  await button(page, 'Bind').click()
  await button(page, 'Close now').click()
  await section(page, 'AI Hub').click()
  await expect(page.getByText("Hi, I'm your AI Hub assistant")).toBeVisible()
  await ask(page, '帮我安排今天的工作')
  await expect(button(page, 'Regenerate')).toBeEnabled()

  await section(page, 'Meetings').click()
  await recordMeeting(application, page) // with the first kit
  await section(page, 'AI Hub').click()
  await expect(report).toBeVisible()
  await application.quit()
  page = await application.start()
  await section(page, 'AI Hub').click()
  await expect(button(page, 'Copy result')).toBeVisible()
})

test('a conversation that the cloud lists but no longer opens gives way to a new one', async ({
  application,
  cloud,
}) => {
  const page = await openWorkspace(application, cloud)
  await ask(page, '帮我安排今天的工作')
  await expect(button(page, 'Regenerate')).toBeEnabled()
  const [gone = ''] = cloud.state.workspace.conversations.keys()
  for (const match of [`conversations/${gone}`, 'conversations/current'])
    cloud.control.faults.push({ match, code: 9201, times: 99 })
  await page.reload()
  await expect(page.getByText("Hi, I'm your AI Hub assistant")).toBeVisible()
  await ask(page, '帮我安排明天的工作📅')
  await expect(button(page, 'Regenerate')).toBeEnabled()
})

test('the next user sees nothing of a conversation', async ({ application, cloud }) => {
  const noor = addNoor(cloud)
  cloud.state.devices.bound.set(noor.userId, [kitNamed('KV-8')])

  const page = await openWorkspace(application, cloud)
  await ask(page, "Help me plan today's work")
  await expect(page.getByText('a day has room')).toBeVisible()
  await composer(page).fill('Half a secret')
  await page.reload()
  await signOut(page)
  await signIn(page, noor)
  await section(page, 'AI Hub').click()
  await expect(page.getByText("Hi, I'm your AI Hub assistant")).toBeVisible()
  await expect(page.getByRole('article')).toHaveCount(0)
  await expect(composer(page)).toHaveValue('')
})

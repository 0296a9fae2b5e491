import type { Page } from '@playwright/test'
import type { GatewayStatus } from '#contract/gateway-status'
import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { EARLIER_RUNTIME } from '../scripts/build'
import { setMoods } from '../standins/runtime/moods'
import { askCloud, expect, test, type Application } from './application'
import { callHostApi, HOST_API } from './host-api'
import { button, compose, field, goTo, pressBack, startSignedIn } from './people'

const GATEWAY_OFF = 'Gateway is not running. Scheduled tasks are unavailable.'
/** Where a toast of one line ends. */
const TOAST_BOTTOM = 68

const task = (page: Page, name: string) => page.getByRole('listitem').filter({ hasText: name })

interface StoredTask {
  id: string
  name: string
  state: object
  updatedAtMs: number
}

const askRuntime = <Answer>(page: Page, method: string, params: object = {}) =>
  page.evaluate(
    async request => {
      const reply = await window.bridge.ipc.invoke('gateway:rpc', ...request)
      return (reply as { result: unknown }).result
    },
    [method, params] as const,
  ) as Promise<Answer>

/** People's tasks, as the runtime has them. */
async function storedTasks(page: Page): Promise<StoredTask[]> {
  const { jobs } = await askRuntime<{ jobs: (StoredTask & { declarationKey?: string })[] }>(
    page,
    'cron.list',
    { includeDisabled: true },
  )
  return jobs.filter(({ declarationKey }) => !declarationKey)
}

/** Opens the page from the menu. The runtime begins with two tasks, one of them damaged. */
async function openTasks(application: Application): Promise<Page> {
  const page = await startSignedIn(application)
  await application.command('clickMenuItem', 'Navigate > Cron Tasks')
  await expect(page.getByText(GATEWAY_OFF)).toBeVisible()
  await expect(button(page, 'New Task')).toBeDisabled()
  await button(page, 'Restart').click()
  await expect(page.getByRole('listitem')).toHaveCount(2)
  return page
}

test('a task is made, run, switched off and deleted', async ({ application }) => {
  const page = await openTasks(application)
  // Due soon, this task runs by itself.
  const schedule = { kind: 'at', at: new Date(Date.now() + 500).toISOString() }
  await askRuntime(page, 'cron.update', { id: 'parcel-check', patch: { schedule } })
  await expect(task(page, 'Parcel check')).toContainText('Last run: just now')

  await button(page, 'New Task').click()
  await expect(page.getByRole('radio', { name: 'Daily at 9am' })).toBeChecked()
  // A window of the standard size shows the whole form, and toasts above it.
  const rows = page.locator('.form-rows')
  expect(await rows.evaluate(({ scrollHeight, clientHeight }) => scrollHeight - clientHeight)).toBe(0)
  expect((await page.locator('.dialog').boundingBox())?.y).toBeGreaterThan(TOAST_BOTTOM)
  await button(page, 'Create Task').click()
  await expect(page.getByText('Enter a task name')).toBeVisible()
  await expect(field(page, 'Task name')).toBeFocused()
  await page.keyboard.type(' Morning briefing ')
  await expect(page.getByText('Enter a task name')).toBeHidden()
  await field(page, 'Message / Prompt').fill('Summarize today’s news.')
  // Nothing but an answer takes the form away: neither the menu, nor the mouse's other buttons.
  await application.command('clickMenuItem', 'Navigate > Chat')
  await askCloud(page) // by now the menu has had its effect
  await expect(page).toHaveURL(/#\/cron$/)
  await pressBack(page)
  await page.mouse.click(8, 300, { button: 'right' })
  await button(page, 'Create Task').click()
  await expect(page.getByText('Task created')).toBeVisible()
  const briefing = task(page, 'Morning briefing')
  await expect(briefing).toContainText('Daily at 9am')

  // A double click must run the task only once.
  await briefing.getByRole('button', { name: 'Run Now' }).dblclick()
  await expect(page.getByText('Task triggered')).toBeVisible()
  await expect(briefing).toContainText('Last run: just now')
  const { id = '' } = (await storedTasks(page))[2] ?? {}
  expect((await askRuntime<{ entries: object[] }>(page, 'cron.runs', { id })).entries).toHaveLength(1)
  expect(await callHostApi('GET', `cron/session-history?sessionKey=agent:main:cron:${id}`)).toMatchObject({
    messages: [{ content: expect.stringContaining('Morning briefing') }, { role: 'assistant' }],
  })

  await briefing.getByRole('switch').click()
  await expect(page.getByText('Task paused')).toBeVisible()
  await expect(briefing).not.toContainText('Next run')
  await briefing.getByRole('switch').click()
  await expect(briefing).toContainText(/Next run: [\d/]+, 9:00 AM/)
  await briefing.getByRole('button', { name: 'Delete' }).click()
  await expect(page.getByText('Delete this task?')).toBeVisible()
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click()
  await expect(briefing).toBeHidden()
  await expect(task(page, 'Supplier digest').getByRole('switch')).toBeFocused()
  expect(await storedTasks(page)).toHaveLength(2)
})

test('renaming a task changes nothing else of it', async ({ application }) => {
  const page = await openTasks(application)
  const before = await storedTasks(page)
  // With the keyboard alone.
  for (const [index, name] of ['Parcel check', 'Supplier digest'].entries()) {
    await page.getByRole('button', { name }).press('Enter')
    // Only the runtime knows the next run: one task repeats from when it was made, the other has its own time zone.
    await expect(page.getByRole('dialog')).not.toContainText('Next run')
    await field(page, 'Task name').press('End')
    await page.keyboard.type(' II')
    await page.keyboard.press('Enter')
    await expect(task(page, `${name} II`)).toBeVisible()
    await expect(page.getByRole('button', { name })).toBeFocused()
    const present = (await storedTasks(page))[index]
    const { state, updatedAtMs } = present ?? {}
    expect(present).toEqual({ ...before[index], name: `${name} II`, state, updatedAtMs })
  }
  await expect(task(page, 'Parcel check II')).toContainText('Every 2 hours')
})

test('a result goes to a suggested recipient', async ({ application }) => {
  const folder = join(application.home, '.openclaw')
  const telegram = { botToken: '123456:abc', allowFrom: ['4711', '4712'] }
  mkdirSync(folder, { recursive: true })
  writeFileSync(join(folder, 'openclaw.json'), JSON.stringify({ channels: { telegram } }))
  const page = await openTasks(application)
  await page.getByRole('button', { name: 'Supplier digest' }).click()
  await page.getByRole('radio', { name: 'Daily at 6pm' }).click()
  await expect(page.getByRole('dialog')).toContainText('Time zone: Europe/Amsterdam')
  await button(page, 'Use custom cron').click()
  const workdays = '０　１８　＊　＊　１－５'
  await compose(page, workdays, workdays)
  await page.getByRole('radio', { name: 'External channel' }).click()
  await button(page, 'Save Changes').click()
  await expect(field(page, 'Recipient / Target')).toBeFocused()
  await page.keyboard.press('Tab')
  await page.keyboard.press('Enter')
  await page.getByRole('menuitemradio', { name: '4712' }).press('Enter')
  await expect(field(page, 'Recipient / Target')).toHaveValue('4712')
  // A double click beside the form closes the list that is open, and no more.
  await page.getByRole('combobox', { name: 'Channel' }).click()
  await page.mouse.dblclick(8, 300, { delay: 100 })
  await expect(page.getByRole('option')).toHaveCount(0)
  await expect(field(page, 'Recipient / Target')).toHaveValue('4712')
  const { pid = 0 } = (await callHostApi('GET', 'gateway/status')) as GatewayStatus
  process.kill(pid, 'SIGSTOP')
  await button(page, 'Save Changes').click()
  await expect(button(page, 'Saving…')).toBeVisible()
  // Another recipient would be shown, but not saved.
  await button(page, 'Select a delivery target').press('Enter')
  await expect(page.getByRole('menuitemradio')).toHaveCount(0)
  process.kill(pid, 'SIGCONT')
  await expect(page.getByText('Task updated')).toBeVisible()
  expect((await storedTasks(page))[1]).toMatchObject({
    schedule: { kind: 'cron', expr: '0 18 * * 1-5', tz: 'Europe/Amsterdam' },
    delivery: { mode: 'announce', channel: 'telegram', to: '4712', accountId: 'default' },
  })
})

test('while the gateway is down, tasks that are known stay, and nobody says that there are none', async ({
  application,
}) => {
  const page = await openTasks(application)
  await callHostApi('POST', 'gateway/stop')
  await expect(page.getByText(GATEWAY_OFF)).toBeVisible()
  await expect(page.getByRole('listitem')).toHaveCount(2)
  await page.reload()
  await expect(page.getByText(GATEWAY_OFF)).toBeVisible()
  await expect(page.getByText('No scheduled tasks')).toBeHidden()
  await expect(page.getByRole('main').getByText('Gateway is not running.')).toHaveCount(1)

  await application.quit()
  const again = await application.start()
  await goTo(again, '/cron')
  await button(again, 'Restart').click()
  await expect(again.getByRole('listitem')).toHaveCount(2)
})

test('people are told when the gateway doesn’t answer', async ({ application }) => {
  const page = await openTasks(application)
  const { pid = 0 } = (await callHostApi('GET', 'gateway/status')) as GatewayStatus
  process.kill(pid, 'SIGSTOP')
  await page.reload()
  await expect(page.getByText('Request timed out.')).toBeVisible({ timeout: 15_000 })
  process.kill(pid, 'SIGCONT')
})

test('a runtime that keeps its tasks in a file shows them without the gateway', async ({ application }) => {
  application.env['TERNWICK_REPO_ROOT'] = EARLIER_RUNTIME
  const page = await openTasks(application)
  await callHostApi('POST', 'gateway/stop')
  await page.reload()
  await expect(page.getByText(GATEWAY_OFF)).toBeVisible()
  await expect(page.getByRole('listitem')).toHaveCount(2)
})

test('a run that begins or ends without success isn’t told as one, and a talk shows the task’s own words', async ({
  application,
}) => {
  const page = await openTasks(application)
  const digest = task(page, 'Supplier digest')
  const delivery = { mode: 'announce', channel: 'discord', to: '4711' }
  await askRuntime(page, 'cron.update', { id: 'supplier-digest', patch: { delivery } })
  await askRuntime(page, 'cron.run', { id: 'supplier-digest', mode: 'force' })
  await digest.getByRole('button', { name: 'Run Now' }).click()
  await expect(page.getByText('Failed to trigger task: The task is still running.')).toBeVisible()
  await expect(digest).toContainText('Unsupported channel: discord')
  await expect(digest).toContainText('Failed')

  await application.command('clickMenuItem', 'Navigate > Chat')
  await page.getByRole('button', { name: 'Cron: Supplier digest' }).click()
  const asked = page.getByRole('article').first()
  await expect(asked).toContainText('Summarize this month’s mails from suppliers.')
  await expect(asked).not.toContainText('Current time')
})

test('errors are shown, and the form keeps what was written', async ({ application }) => {
  const delivery = { mode: 'announce', channel: 'wechat', to: 'Mira' }
  const refusal =
    'WeChat scheduled delivery is not supported because the plugin requires a live conversation context token.'
  const page = await openTasks(application)
  const body = JSON.stringify({ name: 'a', message: 'b', schedule: '* * * * *', delivery })
  const refused = await fetch(`${HOST_API}/cron/jobs`, { method: 'POST', body })
  expect(refused.status).toBe(400)
  expect(await refused.json()).toEqual({ success: false, error: refusal })

  await button(page, 'New Task').click()
  await field(page, 'Task name').fill('Shift handover')
  await field(page, 'Message / Prompt').fill('Name three points.')
  await button(page, 'Use custom cron').click()
  await page.keyboard.type('when the moon is full')
  await button(page, 'Create Task').click()
  await expect(page.getByText(/^Error: .*illegal characters/)).toBeVisible()

  // The gateway hangs, and is stopped while it is being asked.
  setMoods({ answers: false }, join(application.home, 'tmp'))
  await callHostApi('POST', 'gateway/restart')
  await button(page, 'Create Task').click()
  await expect(button(page, 'Saving…')).toBeVisible()
  // What is changed now wouldn't be saved.
  const toChannel = page.getByRole('radio', { name: 'External channel' })
  const enabled = page.getByRole('dialog').getByRole('switch')
  await field(page, 'Task name').pressSequentially('!')
  await toChannel.click({ force: true })
  await enabled.click({ force: true })
  await callHostApi('POST', 'gateway/stop')
  await expect(page.getByText('Error: Gateway is not running.')).toBeVisible()
  await expect(toChannel).not.toBeChecked()
  await expect(enabled).toBeChecked()
  await expect(field(page, 'Task name')).toHaveValue('Shift handover')
})

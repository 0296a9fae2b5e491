import type { Page } from '@playwright/test'
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { MODEL_KEY } from '../../standins/providers/model-keys'
import type { Providers } from '../../standins/providers/server'
import { TELEGRAM_TOKEN } from '../../standins/providers/telegram'
import { expect, type Application } from '../application'
import { callHostApi, startGateway } from '../host-api'
import { button, entry, field, startSignedIn } from '../people'
import { test } from '../providers'
import { earlier, todays } from './runtimes'
import { nameTelegram } from './trial-services'

const message = (page: Page, text: string) => page.getByRole('article').filter({ hasText: text })

const ACCOUNT = '公司网关（上海研发中心，仅限内部使用）🚀'
const AGENT = '仓库四号门值班助理（夜班，含周末和节假日）🌙'
const TASK = '每天早上的会议提醒（上海、鹿特丹）⏰'
const REPORT = `仓库需要四十台扫描器，${'还有 更多 '.repeat(99)}`
const POEM = `请背诵：${'春眠不觉晓，处处闻啼鸟。 '.repeat(150)}`
const NOVEL = `${'很久很久以前，'.repeat(1300)}全书完。`

const talk = (page: Page, label: string) =>
  page.locator('.session').filter({ hasText: label }).getByRole('button').first()
const openPage = (application: Application, menuItem: string) =>
  application.command('clickMenuItem', `Navigate > ${menuItem}`)

async function say(page: Page, text: string): Promise<void> {
  await field(page, 'Chat').fill(text)
  // While an answer grows there is no such button, and Enter sends nothing.
  await expect(button(page, 'Send')).toBeEnabled()
  await field(page, 'Chat').press('Enter')
}

async function addAccount(page: Page, baseUrl: string): Promise<void> {
  await button(page, 'Add Your First Provider').click()
  await button(page, 'Custom').click()
  await field(page, 'Display Name').fill(ACCOUNT)
  await field(page, 'API Key').fill(MODEL_KEY)
  await field(page, 'Base URL').fill(baseUrl)
  await field(page, 'Model ID').fill('trial-model')
  await page.keyboard.press('Enter')
  await expect(page.getByText('Provider Added')).toBeVisible()
  await expect(entry(page, ACCOUNT)).toContainText('Default')
}

async function sendFile(application: Application, page: Page): Promise<void> {
  const file = join(application.home, '季度报告（终稿）📈.txt')
  writeFileSync(file, REPORT)
  await application.command('answerNextDialog', 'open', [file])
  await button(page, 'Attach Files').click()
  await expect(button(page, 'Send')).toBeEnabled()
  await say(page, '这份报告说了什么？')
}

/** Earlier runtimes keep a talk otherwise whose very first answer is stopped. */
async function stopFirstAnswer(page: Page): Promise<void> {
  await say(page, POEM)
  await expect(message(page, 'You said: 请背诵')).toBeVisible()
  await button(page, 'Stop').click()
  await expect(button(page, 'Send')).toBeVisible()
}

async function addAgent(page: Page): Promise<void> {
  await page.getByRole('link', { name: 'Agents' }).click()
  await button(page, 'Add Agent').click()
  await page.keyboard.type(AGENT)
  await page.keyboard.press('Enter')
  await expect(page.getByText('Agent created')).toBeVisible()
  await expect(entry(page, AGENT)).toBeVisible()
}

async function addBot(application: Application, page: Page, providers: Providers): Promise<void> {
  await page.getByRole('link', { name: 'Channels' }).click()
  await page.getByRole('button', { name: /^Telegram/ }).click()
  await field(page, 'Bot Token').fill(TELEGRAM_TOKEN)
  await field(page, 'Allowed user IDs').fill('7')
  await button(page, 'Save and Connect').click()
  await expect(page.getByText('Channel Telegram saved')).toBeVisible()
  await entry(page, 'Telegram').getByRole('combobox', { name: 'Bind Agent' }).click()
  await page.getByRole('option', { name: AGENT }).click()
  await expect(page.getByText('Account binding updated')).toBeVisible()
  nameTelegram(application, providers)
  await expect(entry(page, 'Telegram').getByText('Connected', { exact: true })).toBeAttached()
}

async function runTask(page: Page): Promise<void> {
  await button(page, 'New Task').click()
  await field(page, 'Task name').fill(TASK)
  await field(page, 'Message / Prompt').fill('每天早上的会议提醒：今天有哪些会议？')
  await button(page, 'Create Task').click()
  await expect(page.getByText('Task created')).toBeVisible()
  await entry(page, TASK).getByRole('button', { name: 'Run Now' }).click()
  await expect(page.getByText('Task triggered')).toBeVisible()
}

/** The task has done its work, and somebody wants to know more. */
async function askAboutTask(page: Page): Promise<void> {
  await talk(page, TASK).click()
  await expect(message(page, 'You said: 每天早上的会议提醒')).toBeVisible()
  await say(page, '几点开始？')
  await expect(message(page, 'You said: 几点开始？')).toBeVisible()
  // An earlier gateway ends in mid-answer when it restarts.
  await expect(button(page, 'Send')).toBeVisible()
}

/** Somebody hands a message to the second agent, who answers in a talk of its own. */
async function askAgent(page: Page): Promise<void> {
  await button(page, 'Choose Agent').click()
  await page.getByRole('menuitemradio', { name: AGENT }).click()
  await say(page, '四号门今晚有车吗？')
  await expect(message(page, 'You said: 四号门今晚有车吗？')).toBeVisible()
}

/** Nothing of what was set up is lost, and all of it goes on. */
async function findAll(
  application: Application,
  page: Page,
  { state }: Providers,
  question: string,
): Promise<void> {
  await openPage(application, 'Channels')
  await expect(entry(page, 'Telegram')).toContainText(AGENT)
  await expect(entry(page, 'Telegram').getByText('Connected', { exact: true })).toBeAttached()
  await page.getByRole('link', { name: 'Agents' }).click()
  await expect(entry(page, AGENT)).toContainText('Channels: Telegram · Main account')
  await page.getByRole('link', { name: 'Models' }).click()
  await expect(entry(page, ACCOUNT)).toContainText('Configured')
  await expect(page.getByTestId('token-usage-entry').first()).toBeVisible()
  await openPage(application, 'Cron Tasks')
  await expect(entry(page, TASK)).toContainText('Last run')

  await openPage(application, 'Chat')
  await talk(page, '请背诵').click()
  await expect(page.getByRole('article')).toHaveCount(2)
  await talk(page, '几点开始？').click()
  await expect(message(page, 'You said: 每天早上的会议提醒')).toBeVisible()
  await expect(message(page, 'You said: 几点开始？')).toBeVisible()
  await talk(page, AGENT).click()
  await expect(message(page, 'You said: 四号门今晚有车吗？')).toBeVisible()
  const bot = state.telegramBots.get(TELEGRAM_TOKEN)
  bot?.hear(`手机上问：${question}`)
  await expect.poll(() => bot?.words()).toContain(`You said: 手机上问：${question}`)
  await expect(message(page, `You said: 手机上问：${question}`)).toBeVisible()
  await talk(page, '这份报告说了什么？').click()
  await expect(message(page, 'I’ve read it')).toHaveCount(1)
  await expect(message(page, 'It is written down in')).toBeVisible()
  await expect(message(page, 'You said: 很久').filter({ hasText: 'web address.' })).toBeVisible()
  await say(page, question)
  await expect(message(page, `You said: ${question}`)).toBeVisible()
  // Today's runtime goes on with an unfinished answer by itself when it starts again.
  await expect(button(page, 'Send')).toBeVisible()
}

async function deleteTalk(page: Page): Promise<void> {
  const row = page.locator('.session').filter({ hasText: '这份报告说了什么？' })
  await row.hover()
  await row.getByRole('button', { name: 'Delete session' }).click()
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click()
  await expect(row).toBeHidden()
  await page.reload()
  await expect(talk(page, AGENT)).toBeVisible()
  await expect(row).toBeHidden()
}

for (const [title, first, next] of [
  ['today’s runtime', todays, todays],
  ['an earlier runtime', earlier, earlier],
  ['an earlier runtime, then today’s', earlier, todays],
] as const) {
  test(`the first days with ${title}`, async ({ application, providers }) => {
    Object.assign(application.env, first)
    let page = await startSignedIn(application)
    await test.step('an account', async () => {
      await openPage(application, 'Channels')
      await page.getByRole('link', { name: 'Models' }).click()
      await addAccount(page, `${providers.url}/gateway/v1`)
    })
    await test.step('a chat', async () => {
      await openPage(application, 'Chat')
      await button(page, 'New Chat').click()
      await stopFirstAnswer(page)
      await button(page, 'New Chat').click()
      await sendFile(application, page)
      await expect(message(page, 'I’ve read it')).toContainText('仓库需要四十台扫描器')
      await button(page, 'Stop').click()
      await say(page, '请写下：会议推迟到周五 📅')
      await expect(message(page, 'It is written down in')).toBeVisible()
      expect(application.read('.openclaw/workspace/note.md')).toContain('会议推迟到周五 📅')
      await say(page, NOVEL)
      await expect(message(page, 'You said: 很久').filter({ hasText: 'web address.' })).toBeVisible()
    })
    await test.step('a second agent with a bot of its own', async () => {
      await openPage(application, 'Channels')
      await addAgent(page)
      await addBot(application, page, providers)
      await openPage(application, 'Chat')
      await askAgent(page)
    })
    await test.step('a task', async () => {
      await openPage(application, 'Cron Tasks')
      await runTask(page)
      await openPage(application, 'Chat')
      await askAboutTask(page)
    })
    await test.step('the gateway restarts', async () => {
      expect(await callHostApi('POST', 'gateway/restart')).toEqual({ success: true })
      await findAll(application, page, providers, '你还在吗？')
    })
    await test.step('the application starts again', async () => {
      await application.quit()
      Object.assign(application.env, next)
      page = await application.start()
      await startGateway()
      await findAll(application, page, providers, '昨天说了什么？')
      await deleteTalk(page)
    })
  })
}

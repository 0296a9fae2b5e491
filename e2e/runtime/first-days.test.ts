import type { Page } from '@playwright/test'
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { MODEL_KEY } from '../../standins/providers/model-keys'
import { expect, type Application } from '../application'
import { button, startSignedIn } from '../people'
import { test } from '../providers'
import { runtimes } from './runtimes'

const field = (page: Page, name: string) => page.getByRole('textbox', { name })
const entry = (page: Page, name: string) =>
  page.getByRole('listitem').filter({ has: page.getByRole('heading', { name, exact: true }) })
const message = (page: Page, text: string) => page.getByRole('article').filter({ hasText: text })

const ACCOUNT = '公司网关（上海研发中心，仅限内部使用）🚀'
const LONG_STORY = '从前有一个很长很长的故事，谁也不用听完 '.repeat(30)

async function say(page: Page, text: string): Promise<void> {
  await field(page, 'Chat').fill(text)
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
  writeFileSync(file, '仓库需要四十台扫描器')
  await application.command('answerNextDialog', 'open', [file])
  await button(page, 'Attach Files').click()
  await expect(button(page, 'Send')).toBeEnabled()
  await say(page, '这份报告说了什么？')
}

for (const [name, runtime] of Object.entries(runtimes)) {
  test(`the first days with ${name}`, async ({ application, providers }) => {
    Object.assign(application.env, runtime)
    const page = await startSignedIn(application)
    await test.step('an account', async () => {
      await application.command('clickMenuItem', 'Navigate > Channels')
      await page.getByRole('link', { name: 'Models' }).click()
      await addAccount(page, `${providers.url}/gateway/v1`)
    })
    await test.step('a chat', async () => {
      await application.command('clickMenuItem', 'Navigate > Chat')
      await sendFile(application, page)
      await expect(message(page, '仓库需要四十台扫描器')).toBeVisible()
      await say(page, LONG_STORY)
      await expect(message(page, 'You said: 从前')).toBeVisible()
      await button(page, 'Stop').click()
      await expect(button(page, 'Send')).toBeVisible()
      await say(page, '请写下：会议推迟到周五 📅')
      await expect(message(page, 'It is written down in')).toBeVisible()
    })
  })
}

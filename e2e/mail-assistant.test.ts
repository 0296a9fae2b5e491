import type { Page } from '@playwright/test'
import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from './application'
import { callHostApi, startGateway } from './host-api'
import { button, startAt } from './people'

const SLUG = 'imap-smtp-email'
/** The mail skill's stand-in opens every mailbox with this code. */
const CODE = 'kelvane#trial'

const field = (page: Page, name: string) => page.getByRole('textbox', { name })

test('a mailbox is connected with one code, and the agent gets a task', async ({ application }) => {
  const folder = join(application.home, '.openclaw/workspace')
  mkdirSync(folder, { recursive: true })
  writeFileSync(join(folder, '.env'), 'MINE="1"\nIMAP_HOST=old\n# last\n')

  const page = await startAt(application, '/mail-assistant')
  await expect(page.getByText('邮件助手暂不可用')).toBeVisible()
  expect(await callHostApi('POST', 'clawhub/install', { slug: SLUG })).toEqual({ success: true })
  // The page learns from the gateway that the skill is installed.
  await startGateway()
  await expect(button(page, '一键保存并验证')).toBeDisabled()
  await button(page, '一键修复依赖').click()
  await expect(page.getByText('邮件助手运行时依赖已修复，现在可以直接使用了。')).toBeVisible()

  await page.getByRole('combobox', { name: '邮箱服务商' }).click()
  await page.getByRole('option', { name: 'QQ 邮箱' }).click()
  await field(page, '邮箱地址').fill('ines@qq.com')
  await field(page, '授权码').fill('wrong')
  await page.keyboard.press('Enter')
  await expect(page.getByText('配置已保存，但还有部分验证没通过，请看下方结果提示。')).toBeVisible()
  await expect(page.getByText('IMAP imap.qq.com: authentication failed for ines@qq.com')).toBeVisible()

  await button(page, '修改配置').click()
  await field(page, '授权码').fill(CODE)
  await button(page, '一键保存并验证').click()
  await expect(page.getByText('邮箱配置已保存，收信和发信都验证通过。')).toBeVisible()
  await expect(page.getByText('IMAP 连接成功，读取到 1 封邮件样本')).toBeVisible()
  expect(application.read('.openclaw/workspace/.env')).toMatch(
    /^MINE="1"\nIMAP_HOST=imap.qq.com\n# last\n\n# >>> TernWick Mail/,
  )
  expect(application.log() + application.output).not.toContain(CODE)

  await button(page, '生成并前往聊天').click()
  await expect(page.getByText('请至少补充收件人、主题和正文要求')).toBeVisible()
  await page.getByRole('radio', { name: '整理收件箱' }).click()
  await button(page, '生成并前往聊天').click()
  await expect(page.getByRole('textbox', { name: 'Chat' })).toHaveValue(/任务类型：整理收件箱/)
  await expect(page.locator('.session [aria-current]')).toContainText('New Chat')
  await page.getByRole('button', { name: '返回邮件助手' }).click()
  await button(page, '返回聊天').click()
  await expect(page).toHaveURL(/#\/chat$/)
})

test('skills are found, installed, given a key and removed', async ({ application }) => {
  const page = await application.start()
  expect(await callHostApi('POST', 'clawhub/search', { query: 'parcel' })).toMatchObject({
    results: [{ slug: 'parcel-tracking', version: '0.9.1' }],
  })
  const slug = 'parcel-tracking'
  expect(await callHostApi('POST', 'clawhub/install', { slug })).toEqual({ success: true })
  expect(await callHostApi('POST', 'clawhub/install', { slug: 'nothing' })).toMatchObject({
    success: false,
    error: expect.stringContaining('Skill not found: nothing'),
  })
  expect(await callHostApi('GET', 'clawhub/list')).toMatchObject({ results: [{ slug, version: '0.9.1' }] })

  await callHostApi('PUT', 'skills/config', { skillKey: slug, apiKey: 'key-1' })
  // Only the application's own pages may read keys.
  expect(await callHostApi('GET', 'skills/configs')).toMatchObject({ success: false })
  const configs = await page.evaluate(() =>
    window.bridge.ipc.invoke('hostapi:fetch', { path: '/api/skills/configs' }),
  )
  expect(configs).toMatchObject({ data: { json: { [slug]: { apiKey: 'key-1' } } } })

  await startGateway()
  const rpc = (method: string, params: object) =>
    page.evaluate(call => window.bridge.ipc.invoke('gateway:rpc', ...call), [method, params] as const)
  await rpc('skills.update', { skillKey: slug, enabled: false })
  expect(await rpc('skills.status', {})).toMatchObject({
    result: { skills: [{ skillKey: slug, name: 'Parcel tracking', disabled: true }] },
  })
  expect(await callHostApi('POST', 'clawhub/uninstall', { slug })).toEqual({ success: true })
  expect(await callHostApi('GET', 'clawhub/list')).toEqual({ success: true, results: [] })
  expect(await rpc('skills.status', {})).toMatchObject({ result: { skills: [] } })
})

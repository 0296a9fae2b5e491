import type { Page } from '@playwright/test'
import type { Providers } from '../../standins/providers/server'
import { expect, type Application } from '../application'
import { callHostApi } from '../host-api'
import { button, entry, field, goTo, startAt } from '../people'
import { test } from '../providers'
import { eachRuntime } from './runtimes'

const ACCOUNT = '火山方舟（市场部共用，请勿外传）🔑'

/** From now on the provider knows only this key. */
function acceptOnly({ state: { modelKeys } }: Providers, key: string): void {
  modelKeys.accepted = new Set([key])
}

/** How often the gateway has taken up new keys so far. It does so soon after a change. */
const countReloads = (application: Application): number =>
  application.log().split('mode=reload result=').length

/** The present agent and the other one answer only if their key is the right one. */
async function askBoth(application: Application, page: Page, questions: string[]): Promise<void> {
  await application.command('clickMenuItem', 'Navigate > Chat')
  await button(page, 'New Chat').click()
  for (const question of questions) {
    await field(page, 'Chat').fill(question)
    await field(page, 'Chat').press('Enter')
    await expect(page.getByRole('article').filter({ hasText: `You said: ${question}` })).toBeVisible()
    await button(page, 'Choose Agent').click()
    await page.getByRole('menuitemradio').click()
  }
}

for (const [title, runtime] of eachRuntime) {
  test(`with ${title} all agents use the key that was saved last`, async ({ application, providers }) => {
    Object.assign(application.env, runtime)
    acceptOnly(providers, 'sk-first')
    const page = await startAt(application, '/models')
    await callHostApi('POST', 'agents', { name: '客服小助手 🌸' })
    await button(page, 'Add Your First Provider').click()
    await button(page, 'ByteDance Ark').click()
    await field(page, 'Display Name').fill(ACCOUNT)
    await field(page, 'API Key').fill('sk-first')
    await field(page, 'Base URL').fill(`${providers.url}/gateway/v1`)
    await field(page, 'Model ID').fill('trial-model')
    await page.keyboard.press('Enter')
    await expect(entry(page, ACCOUNT)).toContainText('Default')
    await askBoth(application, page, ['你好！', '你也好！'])

    acceptOnly(providers, 'sk-second')
    await field(page, 'Chat').fill('怎么不回答了？')
    await field(page, 'Chat').press('Enter')
    await expect(page.getByRole('alert')).toContainText('401')
    await goTo(page, '/models')
    await entry(page, ACCOUNT).hover()
    await entry(page, ACCOUNT).getByRole('button', { name: 'Edit API Key' }).click()
    await field(page, 'Replace API Key').fill('sk-second')
    const before = countReloads(application)
    await button(page, 'Save').click()
    await expect(page.getByText('Provider Updated')).toBeVisible()
    await expect.poll(() => countReloads(application)).toBeGreaterThan(before)
    await askBoth(application, page, ['还在吗？', '你也还在吗？'])
  })
}

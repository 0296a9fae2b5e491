import type { Locator, Page } from '@playwright/test'
import type { Providers } from '../../standins/providers/server'
import { TELEGRAM_TOKEN, TelegramBot } from '../../standins/providers/telegram'
import { expect, type Application } from '../application'
import { callHostApi, listenToEvents, startGateway } from '../host-api'
import { button, entry, field, goTo, startAt, startSignedIn } from '../people'
import { test } from '../providers'
import { eachRuntime } from './runtimes'
import { addTrialModel, nameTelegram } from './trial-services'

const AGENT = '客服小助手（上海研发中心，夜班）🐼'

async function saveBot(page: Page, token: string): Promise<void> {
  await field(page, 'Bot Token').fill(token)
  await field(page, 'Allowed user IDs').fill('7')
  await button(page, 'Save and Connect').click()
  await expect(page.getByRole('dialog')).toBeHidden()
}

for (const [title, runtime] of eachRuntime) {
  test(`a bot that is deleted leaves the other one to its own agent, with ${title}`, async ({
    application,
    providers,
  }) => {
    Object.assign(application.env, runtime)
    providers.state.telegramBots.set('2:night', new TelegramBot(2, 'night_bot'))
    const page = await startSignedIn(application)
    await startGateway()
    await callHostApi('POST', 'agents', { name: AGENT })
    await application.command('clickMenuItem', 'Navigate > Channels')
    await page.getByRole('button', { name: /^Telegram/ }).click()
    await saveBot(page, '110201543:kelvane-trial')
    const telegram = entry(page, 'Telegram')
    await telegram.hover()
    await button(page, 'Add Account').click()
    await field(page, 'Account ID').fill('night')
    await saveBot(page, '2:night')

    const accounts = telegram.getByRole('list').getByRole('listitem')
    const isAnsweredBy = (account: Locator, agent: string) =>
      expect(account.getByRole('combobox', { name: 'Bind Agent' })).toHaveText(agent)
    await expect(accounts).toHaveCount(2)
    await accounts.last().getByRole('combobox').click()
    await page.getByRole('option', { name: AGENT }).click()
    await isAnsweredBy(accounts.last(), AGENT)
    await accounts.first().hover()
    await accounts.first().getByRole('button', { name: 'Delete Account' }).click()
    await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click()
    await expect(accounts).toHaveCount(1)

    expect(await callHostApi('POST', 'gateway/restart')).toEqual({ success: true })
    await page.reload()
    await expect(accounts).toHaveText(/^night/)
    await isAnsweredBy(accounts, AGENT)
    // The runtime knows no other account either, which the main agent would answer.
    expect(await callHostApi('GET', 'channels/accounts')).toMatchObject({
      channels: [{ channelType: 'telegram', accounts: [{ accountId: 'night' }] }],
    })
  })
}

const POEM = `请背诵：${'春眠不觉晓。 '.repeat(300)}全诗完。`

/** The open talk is the one in which somebody has asked by phone. */
async function openTalkWithPhone(application: Application, providers: Providers) {
  const page = await startAt(application, '/agents')
  await addTrialModel(providers)
  const config = { botToken: TELEGRAM_TOKEN, allowedUsers: '7' }
  await callHostApi('POST', 'channels/config', { channelType: 'telegram', config })
  nameTelegram(application, providers)
  await startGateway()
  const hear = (words: string) => providers.state.telegramBots.get(TELEGRAM_TOKEN)?.hear(words)
  const said = () => providers.state.telegramBots.get(TELEGRAM_TOKEN)?.words()
  hear('你好 👋')
  await expect.poll(said, { timeout: 30_000 }).toContain('You said: 你好 👋')
  await goTo(page, '/chat')
  await expect(page.getByRole('article').filter({ hasText: 'You said: 你好 👋' })).toBeVisible()
  return { page, hear, said }
}

for (const [title, runtime] of eachRuntime) {
  test(`what somebody asks by phone keeps nobody from writing, with ${title}`, async ({
    application,
    providers,
  }) => {
    Object.assign(application.env, runtime)
    const { page, hear, said } = await openTalkWithPhone(application, providers)
    const heard = await listenToEvents('gateway:notification')
    hear(POEM)
    await expect.poll(() => JSON.stringify(heard)).toContain('"phase":"start"')
    await field(page, 'Chat').fill('我也有个问题 🙋')
    await field(page, 'Chat').press('Enter')
    await expect(page.getByRole('article').filter({ hasText: 'You said: 我也有个问题 🙋' })).toBeVisible()
    expect(said()).toContain('全诗完。')
  })
}

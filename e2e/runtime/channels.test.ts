import type { Locator, Page } from '@playwright/test'
import { TelegramBot } from '../../standins/providers/telegram'
import { expect } from '../application'
import { callHostApi, startGateway } from '../host-api'
import { button, entry, field, startSignedIn } from '../people'
import { test } from '../providers'
import { eachRuntime } from './runtimes'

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

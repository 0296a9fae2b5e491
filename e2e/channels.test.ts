import type { Page } from '@playwright/test'
import { mkdirSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { DISCORD_SERVER, DISCORD_TOKEN } from '../standins/providers/discord'
import { setMoods } from '../standins/runtime/moods'
import { expect } from './application'
import { callHostApi, startGateway } from './host-api'
import { button, field, goTo, startAt } from './people'
import { test } from './providers'

const discordOn = (page: Page) =>
  page.getByRole('listitem').filter({ has: page.getByRole('heading', { name: 'Discord' }) })

test('a channel without a plugin says so, and is connected once the runtime could fetch it', async ({
  application,
  providers: _platforms,
}) => {
  const temporary = join(application.home, 'tmp')
  setMoods({ fetchesPlugins: false }, temporary)
  const page = await startAt(application, '/channels')
  await startGateway()
  await page.getByRole('button', { name: /^Discord/ }).click()
  await field(page, 'Bot Token').fill(DISCORD_TOKEN)
  await field(page, 'Server').fill(DISCORD_SERVER)
  await button(page, 'Save and Connect').click()
  await expect(discordOn(page)).toContainText('could not fetch this channel’s plugin')
  await expect(discordOn(page).getByText('Error', { exact: true })).toBeAttached()

  await page.getByRole('button', { name: /^DingTalk/ }).click()
  await field(page, 'Client ID').fill('钉钉客服🔔')
  await field(page, 'Client Secret').fill('secret')
  await button(page, 'Save and Connect').click()
  const refusal = page.getByRole('dialog').getByRole('alert')
  await expect(refusal).toContainText('The installed agent runtime can’t load this channel’s plugin.')
  expect(application.read('.openclaw/openclaw.json')).not.toContain('钉钉客服🔔')

  await application.quit()
  setMoods({}, temporary)
  const next = await application.start()
  await goTo(next, '/channels')
  await startGateway()
  await expect(discordOn(next).getByText('Connected', { exact: true })).toBeAttached()
})

test('a line by hand that keeps the gateway from starting is named on the page', async ({ application }) => {
  const path = join(application.home, '.openclaw/openclaw.json')
  const write = (more: object) => {
    const telegram = { botToken: '12:ab', allowFrom: ['7'], ...more }
    writeFileSync(path, JSON.stringify({ channels: { telegram } }))
  }
  mkdirSync(dirname(path), { recursive: true })
  write({ 颜色: '蓝色🎨' })
  const page = await startAt(application, '/channels')
  expect(await callHostApi('POST', 'gateway/start')).toMatchObject({ success: false })
  const warning = page.getByText('doesn’t accept “channels.telegram” in openclaw.json')
  await expect(warning).toContainText('颜色')

  write({})
  await button(page, 'Restart').click()
  await expect(warning).toBeHidden()
  const telegram = page.getByRole('listitem').filter({ has: page.getByRole('heading', { name: 'Telegram' }) })
  await expect(telegram.getByText('Connected', { exact: true })).toBeAttached()

  // A connection that is lost later shows, too, though the gateway doesn't tell of it.
  await page.evaluate(async () => {
    await window.bridge.ipc.invoke('gateway:rpc', 'channels.stop', { channel: 'telegram' })
  })
  await expect(telegram.getByText('Disconnected', { exact: true })).toBeAttached()
})

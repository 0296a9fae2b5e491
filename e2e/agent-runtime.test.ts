import { EARLIER_RUNTIME } from '../scripts/build'
import { expect, test } from './application'
import { callHostApi, startGateway } from './host-api'

const channel = (type: string) => async () => {
  const { channels } = (await callHostApi('GET', 'channels/accounts')) as {
    channels: Record<string, unknown>[]
  }
  return channels.find(({ channelType }) => channelType === type)
}

for (const [version, runtime] of Object.entries({ 'today’s': undefined, 'an earlier': EARLIER_RUNTIME })) {
  test(`keys, agents and their bots reach ${version} runtime, and are there after a restart of everything`, async ({
    application,
  }) => {
    if (runtime) application.env['TERNWICK_REPO_ROOT'] = runtime
    const saveBot = async (accountId: string) => {
      const config = { botToken: `12:${accountId}`, allowedUsers: '7' }
      const bot = { channelType: 'telegram', config, accountId }
      expect(await callHostApi('POST', 'channels/config', bot)).toEqual({ success: true })
    }
    await application.start()
    expect(await callHostApi('GET', 'gateway/status')).toMatchObject({ state: 'stopped' })
    const account = { id: 'moonshot-1', vendorId: 'moonshot', label: 'Work' }
    await callHostApi('POST', 'provider-accounts', { account, apiKey: 'sk-1' })
    expect(await callHostApi('POST', 'agents', { name: 'Main' })).toMatchObject({ success: true })
    await saveBot('default')
    // Saving the key has started the gateway.
    await expect.poll(channel('telegram'), { timeout: 30_000 }).toMatchObject({ status: 'connected' })
    expect(await callHostApi('POST', 'agents', { name: 'Sales 客服' })).toMatchObject({ success: true })
    await saveBot('sales')

    await application.quit()
    await application.start()
    await startGateway()
    const accounts = [
      { accountId: 'default', agentId: 'main' },
      { accountId: 'sales', agentId: 'sales' },
    ]
    await expect
      .poll(channel('telegram'), { timeout: 15_000 })
      .toMatchObject({ status: 'connected', accounts })
    expect(await callHostApi('GET', 'agents')).toMatchObject({
      agents: [{ id: 'main', isDefault: true }, { id: 'agent' }, { id: 'sales', name: 'Sales 客服' }],
    })
    expect(await callHostApi('GET', 'provider-accounts')).toMatchObject([{ id: 'moonshot-1', hasKey: true }])
  })
}

const save = (channelType: string, config: object) =>
  callHostApi('POST', 'channels/config', { channelType, config, accountId: 'default' })
const bots = {
  wecom: { botId: 'b', secret: 's' },
  dingtalk: { clientId: 'c', clientSecret: 's', robotCode: 'r', corpId: 'o', agentId: '7' },
  feishu: { appId: 'a', appSecret: 's' },
  qqbot: { appId: 'q', clientSecret: 's' },
  discord: { token: 't', guildId: '1', channelId: '2' },
}

test('a channel whose plugin the application lacks isn’t saved', async ({ application }) => {
  await application.start({ TERNWICK_REPO_ROOT: application.home })
  expect(await save('wecom', bots.wecom)).toEqual({
    success: false,
    error: expect.stringMatching(/^Bundled WeCom plugin mirror not found\. Checked: /),
  })
  expect(application.read('.openclaw/openclaw.json')).toBe('')
})

for (const [version, runtime, refused, refusal] of [
  ['today’s', undefined, 'dingtalk', "The agent runtime can't load the plugin DingTalk"],
  ['an earlier', EARLIER_RUNTIME, 'qqbot', /unknown channel id: qqbot$/],
] as const) {
  test(`channels are connected by ${version} runtime, or aren’t saved`, async ({ application }) => {
    if (runtime) application.env['TERNWICK_REPO_ROOT'] = runtime
    await application.start()
    await startGateway()
    for (const [channelType, bot] of Object.entries(bots)) {
      const error = expect.stringMatching(refusal)
      const answer = channelType === refused ? { success: false, error } : { success: true }
      expect(await save(channelType, bot)).toEqual(answer)
    }
    for (const channelType of Object.keys(bots).filter(one => one !== refused))
      await expect.poll(channel(channelType), { timeout: 30_000 }).toMatchObject({ status: 'connected' })
    expect(await channel(refused)()).toBeUndefined()
  })
}

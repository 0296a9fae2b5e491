import { expect, test } from 'vitest'
import { useRuntimeHome } from '../runtime-files/runtime-home'
import { repairChannels } from './channel-repair'

const home = useRuntimeHome()
const retry = { attempts: 3, minDelayMs: 500, maxDelayMs: 30_000, jitter: 0.1 }

/** What is left of a section before a launch, and after the next one. */
async function repaired(channelType: string, section: object): Promise<unknown> {
  home.store({ channels: { [channelType]: section } })
  await repairChannels()
  const once = home.read('.openclaw/openclaw.json')
  await repairChannels()
  expect(home.read('.openclaw/openclaw.json')).toBe(once)
  return home.stored('channels', channelType)
}

test('Discord’s section loses the standards that earlier versions have written, but nothing written by hand', async () => {
  const account = (by: object, channel: object) => ({ ...by, guilds: { 1: { channels: { 2: channel } } } })
  const own = account({ token: 'b', retry: { ...retry, attempts: 9 } }, { allow: false })
  const accounts = { default: account({ token: 'a', retry }, { allow: true, requireMention: true }), own }
  const standard = account({ token: 'a' }, { requireMention: true })
  const section = { ...accounts.default, accounts }
  expect(await repaired('discord', section)).toEqual({ ...standard, accounts: { default: standard, own } })
})

test.each([
  ['refuses them', { clientId: {} }, { clientId: 'c' }],
  ['reads one of them', { clientId: {}, robotCode: {} }, { clientId: 'c', robotCode: 'r' }],
  ['has no schema', undefined, { clientId: 'c', robotCode: 'r', corpId: 'o', agentId: '7' }],
])('DingTalk’s fields go when the plugin %s', async (_, properties, expected) => {
  const account = { clientId: 'c', robotCode: 'r', corpId: 'o', agentId: '7' }
  const ofAccount = { properties, additionalProperties: false }
  const schema = {
    properties: { ...properties, accounts: { additionalProperties: ofAccount } },
    additionalProperties: false,
  }
  const channelConfigs = properties && { dingtalk: { schema } }
  home.write('.openclaw/extensions/dingtalk/openclaw.plugin.json', { id: 'dingtalk', channelConfigs })
  const found = await repaired('dingtalk', {
    ...account,
    defaultAccount: 'default',
    accounts: { default: account },
  })
  const standard = properties ? {} : { defaultAccount: 'default' }
  expect(found).toEqual({ ...expected, ...standard, accounts: { default: expected } })
})

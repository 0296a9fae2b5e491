import { expect, test } from 'vitest'
import { buildChannelAccountsView } from './channel-accounts-view'
import { useRuntimeHome } from '../runtime-files/runtime-home'

const home = useRuntimeHome()
const viewOf = (status: unknown, launched: string[] = []) =>
  buildChannelAccountsView({
    getLaunchedChannels: () => launched,
    rpc: async () => {
      if (status === undefined) throw new Error('Gateway not connected')
      return status
    },
  })

test('without the gateway every configured account is there, and disconnected', async () => {
  home.store({
    agents: { list: [{ id: 'main' }, { id: 'b' }] },
    channels: { telegram: { accounts: { b: {}, a: {} } }, off: { enabled: false, a: 1 } },
    bindings: [{ agentId: 'B', match: { channel: 'telegram', accountId: 'b' } }],
  })
  const known = { connected: false, running: false, linked: false, status: 'disconnected' }
  expect(await viewOf(undefined)).toEqual([
    {
      channelType: 'telegram',
      defaultAccountId: 'default',
      status: 'disconnected',
      accounts: [
        { ...known, accountId: 'default', name: 'default', configured: false, isDefault: true },
        { ...known, accountId: 'a', name: 'a', configured: true, isDefault: false },
        { ...known, accountId: 'b', name: 'b', configured: true, isDefault: false, agentId: 'b' },
      ],
    },
  ])
})

test.each([
  [{ connected: true, lastError: 'odd' }, 'connected'],
  [{ running: true }, 'connected'],
  [{ running: true, connected: false }, 'disconnected'],
  [{ running: true, lastError: 'no token' }, 'error'],
  [{ running: true, lastError: ' ' }, 'connected'],
  [{ lastInboundAt: Date.now() - 9 * 60_000, lastError: 'no token' }, 'connected'],
  [{ lastInboundAt: Date.now() - 11 * 60_000 }, 'disconnected'],
  [{ probe: { ok: true } }, 'connected'],
  [{ connected: 'yes', name: 7, lastError: 7 }, 'disconnected'],
])('an account of which the gateway says %j is %s', async (account, status) => {
  home.store({ channels: { telegram: { botToken: 'a' } } })
  const channelAccounts = { telegram: [{ accountId: 'default', ...account }] }
  const [channel] = await viewOf({ channelAccounts })
  expect(channel).toMatchObject({ status, accounts: [{ status, name: 'default' }] })
})

test('a channel that the gateway should know, but doesn’t, has no plugin', async () => {
  home.store({ channels: { discord: { token: 'a' } } })
  expect(await viewOf({ channelAccounts: {} })).toMatchObject([{ status: 'disconnected' }])
  expect(await viewOf(undefined, ['discord'])).toMatchObject([{ status: 'disconnected' }])
  const lastError = 'The agent runtime has fetched no plugin for discord'
  expect(await viewOf({ channelAccounts: {} }, ['discord'])).toMatchObject([
    { status: 'error', accounts: [{ status: 'error', lastError }] },
  ])
})

test('a channel that only the gateway knows is there when it is configured', async () => {
  home.store({})
  const channelAccounts = {
    slack: [{ accountId: 'b', configured: true }, { accountId: 'c' }],
    line: [{ accountId: 'default' }],
    odd: 'odd',
  }
  const channels = { slack: { lastError: 'no scope' } }
  const views = await viewOf({ channelAccounts, channels, channelDefaultAccountId: { slack: 'b' } })
  expect(views).toMatchObject([
    { channelType: 'slack', status: 'error', accounts: [{ accountId: 'b', isDefault: true }] },
  ])
})

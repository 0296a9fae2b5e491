import type { ChannelView } from '#contract/messaging-channels'
import { expect, test } from 'vitest'
import { deliveryOptions } from './delivery'

const channel = (channelType: string, ...accountIds: string[]) =>
  ({
    channelType,
    defaultAccountId: accountIds.at(-1) ?? '',
    accounts: accountIds.map(accountId => ({ accountId })),
  }) as ChannelView
const channels = [channel('discord', 'default'), channel('feishu', 'a', 'b'), channel('qqbot', 'default')]

test.each([
  ['the first that can deliver stands there from the start', '', ['feishu', 'qqbot'], 'feishu', 'b'],
  [
    'one that can’t is offered only where it is in use',
    'discord',
    ['feishu', 'qqbot', 'discord'],
    'discord',
    'default',
  ],
  ['one that is gone stays in sight', 'telegram', ['feishu', 'qqbot', 'telegram'], 'telegram', 'default'],
])('of the channels %s', (_, chosen, offered, effective, account) => {
  const draft = { mode: 'announce', channel: chosen, to: '', accountId: '' } as const
  const { groups, group, accountId } = deliveryOptions(draft, channels)
  expect([groups.map(({ channelType }) => channelType), group?.channelType, accountId]).toEqual([
    offered,
    effective,
    account,
  ])
  expect(deliveryOptions({ ...draft, accountId: 'c' }, channels).accountId).toBe('c')
})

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
  ['the first channel that can deliver is chosen from the start', '', ['feishu', 'qqbot'], 'feishu', 'b'],
  [
    'a channel that can’t deliver is offered only to a task that uses it',
    'discord',
    ['feishu', 'qqbot', 'discord'],
    'discord',
    'default',
  ],
  [
    'a removed channel is still offered to a task that uses it',
    'telegram',
    ['feishu', 'qqbot', 'telegram'],
    'telegram',
    'default',
  ],
])('%s', (_, chosen, offered, effective, account) => {
  const draft = { mode: 'announce', channel: chosen, to: '', accountId: '' } as const
  const { groups, group, accountId } = deliveryOptions(draft, channels)
  expect([groups.map(({ channelType }) => channelType), group?.channelType, accountId]).toEqual([
    offered,
    effective,
    account,
  ])
  expect(deliveryOptions({ ...draft, accountId: 'c' }, channels).accountId).toBe('c')
})

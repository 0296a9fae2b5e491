import { expect, test, vi } from 'vitest'
import type { CronJobInput } from '#contract/scheduled-tasks'
import { useRuntimeHome } from '../runtime-files/runtime-home'
import {
  createCronJob,
  listCronJobs,
  listCronJobsEvenOffline,
  triggerCronJob,
  updateCronJob,
} from './cron-jobs'
import { listDeliveryTargets } from './delivery-targets'

const home = useRuntimeHome()
const gatewayOf = (answer: unknown) => ({
  rpc: vi.fn<(...request: unknown[]) => Promise<unknown>>(async () => answer),
})
const gone = {
  rpc: async () => {
    throw new Error('Gateway not connected')
  },
}

const job = {
  id: 'a',
  name: 'Briefing',
  schedule: { kind: 'cron', expr: '0 9 * * *', tz: 'Asia/Tokyo' },
  payload: { kind: 'systemEvent', text: 'News' },
  enabled: false,
  delivery: { mode: 'announce', channel: 'openclaw-weixin', to: 'Mira' },
  createdAtMs: 1000,
  updatedAtMs: 2000,
  state: { lastRunAtMs: 3000, lastStatus: 'error', lastError: 'No model', lastDurationMs: 5 },
}

test('a job reads the same whoever made it, and a damaged one hides none of the others', async () => {
  const odd = { id: 7, name: {}, payload: 'x', delivery: [], enabled: 'no', state: { lastRunAtMs: 'now' } }
  const jobs = [{ ...odd, createdAtMs: 1e30 }, null, { ...job, createdAtMs: undefined }, job]
  const views = await listCronJobs(gatewayOf({ jobs }))
  expect(views).toEqual([
    {
      ...{ id: '', name: '', message: '', enabled: true, delivery: { mode: 'none' } },
      ...{ createdAt: '1970-01-01T00:00:00.000Z', updatedAt: '1970-01-01T00:00:00.000Z' },
    },
    { ...views[2], createdAt: '1970-01-01T00:00:02.000Z' },
    {
      ...{ id: 'a', name: 'Briefing', message: 'News', enabled: false, schedule: job.schedule },
      delivery: { mode: 'announce', channel: 'wechat', to: 'Mira' },
      target: {
        ...{ channelType: 'wechat', channelId: 'openclaw-weixin', channelName: 'wechat' },
        recipient: 'Mira',
      },
      createdAt: '1970-01-01T00:00:01.000Z',
      updatedAt: '1970-01-01T00:00:02.000Z',
      lastRun: { time: '1970-01-01T00:00:03.000Z', success: false, error: 'No model', duration: 5 },
    },
  ])
})

test('a job that announces without a channel is corrected in the runtime, and doesn’t count as failed', async () => {
  const lost = {
    ...job,
    payload: { kind: 'agentTurn', message: 'News' },
    delivery: { mode: 'announce' },
    state: { lastRunAtMs: 3000, lastStatus: 'error', lastError: 'Error: Channel is required' },
  }
  const gateway = gatewayOf({ jobs: [lost, job] })
  const [view] = await listCronJobs(gateway)
  expect(view).toMatchObject({ delivery: { mode: 'none' }, lastRun: { success: true } })
  expect(view?.lastRun).not.toHaveProperty('error')
  expect(gateway.rpc.mock.calls.slice(1)).toEqual([
    ['cron.update', { id: 'a', patch: { delivery: { mode: 'none' } } }],
  ])
})

const create = (input: CronJobInput, gateway = gatewayOf(job)) => createCronJob(gateway, input)
const update = (input: CronJobInput, gateway = gatewayOf(job)) => updateCronJob(gateway, 'a', input)

test.each([
  [create, { mode: ' announce ', channel: ' wechat ' }],
  [create, { mode: 'announce', channel: 'openclaw-weixin' }],
  [update, { channel: 'wechat' }],
])('WeChat can’t deliver: %o with %j is refused before the gateway hears of it', async (save, delivery) => {
  const gateway = gatewayOf(job)
  await expect(save({ delivery } as CronJobInput, gateway)).rejects.toThrow(
    'WeChat scheduled delivery is not supported',
  )
  expect(gateway.rpc).not.toHaveBeenCalled()
})

test('a new task is an agent’s turn of its own; a change names only what it changes', async () => {
  const gateway = gatewayOf(job)
  const delivery = { mode: 'none', channel: 'wechat' }
  await create({ name: 'N', message: 'M', schedule: '* * * * *', delivery }, gateway)
  await create({ delivery: { mode: 'announce', to: 'x' } }, gateway)
  await update({ enabled: false }, gateway)
  await update({ message: 'M', schedule: '* * * * *', delivery: { mode: '', to: ' x ' } }, gateway)
  const payload = { kind: 'agentTurn', message: 'M' }
  const schedule = { kind: 'cron', expr: '* * * * *' }
  expect(gateway.rpc.mock.calls).toEqual([
    [
      'cron.add',
      {
        ...{ name: 'N', payload, schedule, enabled: true },
        ...{ wakeMode: 'next-heartbeat', sessionTarget: 'isolated' },
        delivery: { mode: 'none', channel: 'openclaw-weixin' },
      },
    ],
    ['cron.add', expect.objectContaining({ delivery: { mode: 'none' } })],
    ['cron.update', { id: 'a', patch: { enabled: false } }],
    ['cron.update', { id: 'a', patch: { payload, schedule, delivery: { mode: 'none', to: ' x ' } } }],
  ])
})

test('without the gateway the jobs come from the runtime’s file; without that, nobody knows them', async () => {
  await expect(listCronJobsEvenOffline(gone)).rejects.toThrow('Gateway not connected')
  expect(await listDeliveryTargets(gone, 'telegram')).toEqual([])
  const file = '.openclaw/cron/jobs.json'
  for (const content of [[job], { jobs: [job] }]) {
    home.write(file, content)
    expect(await listCronJobsEvenOffline(gone)).toMatchObject([{ name: 'Briefing', _fromFallback: true }])
  }
  home.write(file, '[{"id": "a"')
  await expect(listCronJobsEvenOffline(gone)).rejects.toThrow('jobs.json holds no valid JSON')
  // The runtime was only in the middle of writing it.
  const listing = listCronJobsEvenOffline(gone)
  setTimeout(() => home.write(file, [job]), 50)
  expect(await listing).toMatchObject([{ name: 'Briefing' }])
})

test('the runtime’s own jobs aren’t shown, but what people have declared is', async () => {
  const keys = ['heartbeat:main', 'heartbeat-task:main:f63a', 'memory-core:dreaming', 'stand-up', undefined]
  const views = await listCronJobs(
    gatewayOf({ jobs: keys.map(declarationKey => ({ ...job, declarationKey, name: declarationKey })) }),
  )
  expect(views.map(({ name }) => name)).toEqual(['heartbeat-task:main:f63a', 'stand-up', ''])
})

test('a result that didn’t reach its recipient counts as failed', async () => {
  const state = { lastRunAtMs: 3000, lastStatus: 'ok', lastDeliveryError: 'No such chat' }
  const [view] = await listCronJobs(gatewayOf({ jobs: [{ ...job, state }] }))
  expect(view?.lastRun).toMatchObject({ success: false, error: 'No such chat' })
})

const run = (gateway: typeof gone) => triggerCronJob(gateway, 'a')
const add = (gateway: typeof gone) => createCronJob(gateway, { name: 'Briefing' })
const [before, since] = [Date.now() - 60_000, Date.now() + 60_000]

test.each([
  ['runs still', run, { state: { runningAtMs: before } }, 'done'],
  ['has run since', run, { state: { lastRunAtMs: since } }, 'done'],
  ['ran only before', run, { state: { lastRunAtMs: before } }, 'Error: RPC timeout: cron.run'],
  ['isn’t the one', run, { id: 'b', state: { runningAtMs: since } }, 'Error: RPC timeout: cron.run'],
  ['was made', add, { createdAtMs: since }, 'done'],
  ['has an elder namesake', add, { createdAtMs: before }, 'Error: RPC timeout: cron.add'],
])('after a time-out the runtime’s record decides: a job that %s', async (_, ask, fields, outcome) => {
  const rpc = async (method: string) => {
    if (method !== 'cron.list') throw new Error(`RPC timeout: ${method}`)
    return { jobs: [{ ...job, ...fields }] }
  }
  expect(await ask({ rpc } as typeof gone).then(() => 'done', String)).toBe(outcome)
})

test('recipients are suggested from the account’s senders and from other tasks on it', async () => {
  const accounts = { default: { allowFrom: ['*', ' 17 ', 42, {}] }, second: { allowFrom: ['5'] } }
  home.write('.openclaw/openclaw.json', { channels: { telegram: { accounts } } })
  const to = (recipient: string, accountId?: string, channel = 'telegram') => ({
    ...job,
    delivery: { mode: 'announce', channel, to: recipient, accountId },
  })
  const gateway = gatewayOf({ jobs: [to('42'), to('-100'), to('6', 'second'), to('7', undefined, 'qqbot')] })
  expect(await listDeliveryTargets(gateway, 'telegram')).toEqual([
    { value: '17', label: '17' },
    { value: '42', label: '42 (Briefing)' },
    { value: '-100', label: '-100 (Briefing)' },
  ])
  expect(await listDeliveryTargets(gateway, 'telegram', 'second')).toMatchObject([
    { value: '5' },
    { value: '6' },
  ])
})

import type { CronJobView } from '#contract/scheduled-tasks'
import { beforeEach, expect, test, vi } from 'vitest'
import { fakeService } from '../../base/cloud/fake-page'
import { useCronStore } from './cron-store'

/** What the service process answers; a promise answers later. */
let answer: Parameters<typeof fakeService>[0] = () => []
fakeService(call => answer(call))

const store = () => useCronStore.getState()
const job = (id: string) => ({ id, name: id, enabled: true }) as CronJobView

beforeEach(() => useCronStore.setState({ jobs: [job('a'), job('b')], loading: false, error: undefined }))

test('a list that was asked for before a change is asked for again', async () => {
  const before = store().jobs
  const lists: ((jobs: unknown) => void)[] = []
  answer = ({ method }) =>
    method === 'GET' ? new Promise(resolve => lists.push(resolve)) : { success: true }
  const loading = store().fetchJobs()
  await store().deleteJob('b')
  lists[0]?.(before)
  await vi.waitFor(() => expect(lists).toHaveLength(2))
  expect(store().jobs).toEqual([job('a')])
  lists[1]?.([job('c')])
  await loading
  expect(store().jobs).toEqual([job('c')])
})

test('a switched task shows its new state at once, and its next run when the runtime has told it', async () => {
  const next = { ...job('a'), enabled: false, nextRun: '2027-01-01T09:00:00.000Z' }
  answer = ({ method }) => (method === 'GET' ? [next] : { success: true })
  await store().toggleJob('a', false)
  expect(store().jobs).toEqual([{ ...job('a'), enabled: false }, job('b')])
  await vi.waitFor(() => expect(store().jobs).toEqual([next]))
})

test('a new task is listed once, even if a refresh was faster or the runtime doesn’t return the task', async () => {
  let finish = (_answer: unknown) => {}
  answer = ({ method }) => (method === 'GET' ? [job('a'), job('c')] : new Promise(done => (finish = done)))
  for (const reply of [job('c'), { success: true }]) {
    const creating = store().createJob({ name: 'c' })
    await store().fetchJobs()
    finish(reply)
    await creating
    expect(store().jobs).toEqual([job('a'), job('c')])
  }
})

test('a failed request changes nothing, and a failed refresh keeps the list and gives the reason', async () => {
  answer = () => ({ success: false, error: 'Error: Gateway not connected' })
  await expect(store().toggleJob('a', false)).rejects.toThrow('Gateway not connected')
  await expect(store().deleteJob('a')).rejects.toThrow('Gateway not connected')
  await store().fetchJobs()
  expect(store()).toMatchObject({
    jobs: [job('a'), job('b')],
    loading: false,
    error: 'Error: Gateway not connected',
  })
  answer = () => []
  await store().fetchJobs()
  expect(store()).toMatchObject({ jobs: [], loading: false, error: undefined })
})

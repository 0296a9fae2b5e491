import type { CronDelivery, CronJobView } from '#contract/scheduled-tasks'
import { expect, test } from 'vitest'
import '../../base/cloud/fake-page'
import { draftOf, findFault, inputOf, type TaskDraft } from './task-draft'

const job = (fields: Partial<CronJobView>) =>
  ({ name: 'Briefing', message: 'News', delivery: { mode: 'none' }, enabled: true, ...fields }) as CronJobView
const edit = (changes: Partial<TaskDraft>, delivery: CronDelivery, before?: CronJobView) =>
  inputOf({ ...draftOf(before), ...changes }, delivery, before)

test.each([
  ['keeps its time zone', { kind: 'cron', expr: '0 9 * * *', tz: 'Asia/Tokyo', staggerMs: 5 }],
  ['of another kind is replaced', { kind: 'every', everyMs: 5 }],
  ['that is only an expression is replaced', '0 9 * * *'],
])('a new expression for a schedule: one that %s', (_, schedule) => {
  const isCron = typeof schedule === 'object' && schedule.kind === 'cron'
  expect(edit({ preset: '0 18 * * *' }, { mode: 'none' }, job({ schedule }))).toEqual({
    schedule: isCron ? { ...schedule, expr: '0 18 * * *' } : '0 18 * * *',
  })
})

const announce = (fields: Partial<CronDelivery>) => ({ mode: 'announce', ...fields })
const draft = { name: 'a', message: 'b' }

test.each<[string | undefined, Partial<TaskDraft>, CronDelivery]>([
  ['name', { ...draft, name: ' ' }, announce({})],
  ['message', { ...draft, message: ' ' }, announce({})],
  ['schedule', { ...draft, isCustom: true, expression: ' ' }, announce({})],
  ['channel', draft, announce({ channel: '', to: '7' })],
  ['channel', draft, announce({ channel: 'discord', to: '7' })],
  ['recipient', draft, announce({ channel: 'telegram', to: '' })],
  [undefined, draft, announce({ channel: 'telegram', to: '7' })],
  [undefined, draft, { mode: 'none' }],
])('the fault of a new task is its %s: %j, %j', (fault, changes, delivery) => {
  expect(findFault(edit(changes, delivery))).toBe(fault)
})

test('a task that the form couldn’t make can be renamed', () => {
  const delivery = announce({ channel: 'discord' })
  const odd = job({ message: '', schedule: { kind: 'cron', expr: '' }, delivery })
  const input = edit({ name: 'New' }, delivery, odd)
  expect(input).toEqual({ name: 'New' })
  expect(findFault(input)).toBeUndefined()
})

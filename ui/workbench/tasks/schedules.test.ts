import { expect, test, vi } from 'vitest'
import '../../base/cloud/fake-page'
import { getTranslator } from '../../base/i18n/i18n'
import { describeCronSchedule, estimateNextRun } from './schedules'

const MINUTE = 60_000

test.each<[unknown, string]>([
  ['0 9 * * 1', 'Weekly (Mon 9am)'],
  ['30 8 * * 5', 'Weekly on Friday at 8:30'],
  ['30 8 * * MON-wed,7', 'Weekly on Monday\u2009–\u2009Wednesday and Sunday at 8:30'],
  ['0 7 15 * *', 'Monthly on day 15 at 7:00'],
  ['5 22 * * *', 'Daily at 22:05'],
  ['*/10 * * * *', 'Every 10 minutes'],
  // Our words can't say these exactly: the expression stays as it is.
  ...[
    '*/10 9-10 * * *',
    '0 */2 * * *',
    '0 7 1 6 *',
    '0 7 13 * 5',
    '0 7 */2 * *',
    '30 * * * *',
    '0 7 * * 9',
  ].map((expression): [string, string] => [expression, expression]),
  ['0 9 * *', '0 9 * *'],
  ['every now and then', 'every now and then'],
  [{ kind: 'cron', expr: '0 9 * * *', tz: 'Asia/Tokyo' }, 'Daily at 9am'],
  [{ kind: 'every', everyMs: 45_000 }, 'Every 45 sec'],
  [{ kind: 'every', everyMs: 1.5 * MINUTE }, 'Every 90 sec'],
  [{ kind: 'every', everyMs: 60 * MINUTE }, 'Every hour'],
  [{ kind: 'every', everyMs: 90 * MINUTE }, 'Every 90 minutes'],
  [{ kind: 'every', everyMs: 120 * MINUTE }, 'Every 2 hours'],
  [{ kind: 'every', everyMs: 2 * 24 * 60 * MINUTE }, 'Every 2 days'],
  [{ kind: 'every', everyMs: 'often' }, 'Unknown'],
  [{ kind: 'at', at: 'noon' }, 'Once at noon'],
  [undefined, 'Unknown'],
  [{ kind: 'cron', expr: ' ' }, 'Unknown'],
  [[7], 'Unknown'],
])('the schedule %j reads "%s"', (schedule, text) => {
  expect(describeCronSchedule(schedule, getTranslator('cron'))).toBe(text)
})

test('weekdays are named in the language of the page, whatever the system speaks', () => {
  const english = navigator
  vi.stubGlobal('navigator', { language: 'pl-PL' })
  expect(describeCronSchedule('30 8 * * 1,5', getTranslator('cron'))).toBe(
    'Weekly on Monday and Friday at 8:30',
  )
  vi.stubGlobal('navigator', english)
})

// 4 January 2027 is a Monday.
test.each([
  ['* * * * *', [4, 10, 5, 30], [4, 10, 6]],
  ['*/5 * * * *', [4, 10, 5, 30], [4, 10, 10]],
  ['*/15 * * * *', [4, 23, 45, 0], [5, 0, 0]],
  ['0 * * * *', [4, 10, 0, 0], [4, 11, 0]],
  ['0 9 * * *', [4, 8, 59, 59], [4, 9, 0]],
  ['0 18 * * *', [4, 18, 0, 0], [5, 18, 0]],
  ['0 9 * * 1', [4, 8, 0, 0], [4, 9, 0]],
  ['0 9 * * 1', [4, 9, 30, 0], [11, 9, 0]],
  ['0 9 1 * *', [1, 8, 0, 0], [1, 9, 0]],
  ['0 9 1 * *', [1, 9, 0, 0], [32, 9, 0]],
])('on %s the next run after %j is at %j', (expression, now, next) => {
  const at = ([day = 0, hour, minute, second = 0]: number[]) => new Date(2027, 0, day, hour, minute, second)
  expect(estimateNextRun(expression, at(now))).toEqual(at(next))
})

import type { TFunction } from 'i18next'
import { userLocale, wordLocale } from '../../base/i18n/user-locale'

/** The usual times, each with the key of its text and its cron expression. */
export const CRON_PRESETS = [
  { key: 'everyMinute', expression: '* * * * *' },
  { key: 'every5Min', expression: '*/5 * * * *' },
  { key: 'every15Min', expression: '*/15 * * * *' },
  { key: 'everyHour', expression: '0 * * * *' },
  { key: 'daily9am', expression: '0 9 * * *' },
  { key: 'daily6pm', expression: '0 18 * * *' },
  { key: 'weeklyMon', expression: '0 9 * * 1' },
  { key: 'monthly1st', expression: '0 9 1 * *' },
] as const

const SECONDS = { key: 'everySeconds', ms: 1000 }
const LONGER_UNITS = [
  { key: 'everyDays', ms: 86_400_000 },
  { key: 'everyHours', ms: 3_600_000 },
  { key: 'everyMinutes', ms: 60_000 },
]

/** Any kind of schedule that the runtime knows, in words. `t` is the translator of scheduled tasks. */
export function describeCronSchedule(schedule: unknown, t: TFunction<'cron'>): string {
  const expression = expressionOf(schedule)
  if (expression?.trim()) return describeCronExpression(expression, t)
  const { kind, everyMs, at } = (schedule ?? {}) as Record<string, unknown>
  if (kind === 'every' && typeof everyMs === 'number') {
    // The longest unit that says it exactly: an hour and a half is 90 minutes.
    const unit = LONGER_UNITS.find(({ ms }) => everyMs >= ms && everyMs % ms === 0) ?? SECONDS
    return t(`schedule.${unit.key}`, { count: Math.round(everyMs / unit.ms) })
  }
  if (kind === 'at' && typeof at === 'string') {
    const time = new Date(at)
    return t('schedule.onceAt', {
      time: Number.isNaN(time.getTime()) ? at : formatRunTime(time),
    })
  }
  return t('schedule.unknown')
}

/** The date and time of a run, to the minute. */
export const formatRunTime = (time: Date): string =>
  time.toLocaleString(userLocale(), {
    year: 'numeric',
    month: 'numeric',
    day: 'numeric',
    hour: 'numeric',
    minute: '2-digit',
  })

/** The schedule's cron expression; undefined for a schedule without one. */
export function expressionOf(schedule: unknown): string | undefined {
  if (typeof schedule === 'string') return schedule
  const { expr } = (schedule ?? {}) as Record<string, unknown>
  return typeof expr === 'string' ? expr : undefined
}

/** A cron expression in words, or as it is when our words can't say all of it. */
export function describeCronExpression(expression: string, t: TFunction<'cron'>): string {
  const preset = CRON_PRESETS.find(one => one.expression === expression)
  if (preset) return t(`presets.${preset.key}`)
  const [minute = '', hour = '', day = '', month, weekday = '', ...rest] = expression.split(' ')
  if (month !== '*' || rest.length > 0) return expression
  const isAny = (...fields: string[]) => fields.every(field => field === '*')
  const step = /^\*\/(\d+)$/.exec(minute)?.[1]
  if (step && isAny(hour, day, weekday)) return t('schedule.everyMinutes', { count: Number(step) })

  const isNumber = (field: string) => /^\d+$/.test(field)
  const isList = (field: string) => /^[\d,-]+$/.test(field)
  if (!isNumber(minute) || !isNumber(hour)) return expression
  const time = `${hour}:${minute.padStart(2, '0')}`
  if (isAny(day, weekday)) return t('schedule.dailyAt', { time })
  const weekdays = isAny(day) && nameWeekdays(weekday)
  if (weekdays) return t('schedule.weeklyAt', { day: weekdays, time })
  if (isAny(weekday) && isList(day)) return t('schedule.monthlyAtDay', { day, time })
  return expression
}

const WEEKDAYS = ['sun', 'mon', 'tue', 'wed', 'thu', 'fri', 'sat']

/** "Monday – Wednesday and Friday" for `1-3,FRI`, in the user's language; undefined if `field` names no weekdays. */
function nameWeekdays(field: string): string | undefined {
  const dayOf = (weekday = '') => {
    const number = /^[0-7]$/.test(weekday) ? Number(weekday) : WEEKDAYS.indexOf(weekday.toLowerCase())
    // The first of January 2023 was a Sunday.
    return number < 0 ? undefined : new Date(2023, 0, 1 + number)
  }
  const name = new Intl.DateTimeFormat(wordLocale(), { weekday: 'long' })
  const names: string[] = []
  for (const part of field.split(',')) {
    const [, from, to = from] = /^(\w+)(?:-(\w+))?$/.exec(part) ?? []
    const [first, last] = [dayOf(from), dayOf(to)]
    if (!first || !last || last < first) return undefined
    names.push(name.formatRange(first, last))
  }
  return new Intl.ListFormat(wordLocale()).format(names)
}

/** When a preset is due next, in this computer's time; undefined for any other expression. */
export function estimateNextRun(expression: string, now = new Date()): Date | undefined {
  if (!CRON_PRESETS.some(preset => preset.expression === expression)) return undefined
  const [minute = '', hour = '', day = '', , weekday = ''] = expression.split(' ')
  const fits = (field: string, value: number) =>
    field === '*' || (field.startsWith('*/') ? value % Number(field.slice(2)) === 0 : value === Number(field))
  const next = new Date(now)
  next.setMinutes(next.getMinutes() + 1, 0, 0)
  for (;;) {
    if (!fits(day, next.getDate()) || !fits(weekday, next.getDay())) next.setHours(24, 0)
    else if (!fits(hour, next.getHours())) next.setHours(next.getHours() + 1, 0)
    else if (!fits(minute, next.getMinutes())) next.setMinutes(next.getMinutes() + 1)
    else return next
  }
}

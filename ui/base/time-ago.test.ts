import { expect, test } from 'vitest'
import './cloud/fake-page'
import { i18n } from './i18n/i18n'
import { timeAgo } from './time-ago'

test.each([
  ['en', '5m ago', '1 hour ago'],
  ['fr', 'il y a 5\u00a0min', 'il y a 1 heure'],
  ['ja', '5 分前', '1 時間前'],
])('says in "%s" how long ago something was', async (language, minutes, hour) => {
  await i18n.changeLanguage(language)
  expect([timeAgo(5, 'minute', 'brief'), timeAgo(1, 'hour')]).toEqual([minutes, hour])
})

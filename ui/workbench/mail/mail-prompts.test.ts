/*
 * Checks the prompts as whole lines, so that order, empty lines and left-out details all count.
 * The first test runs in English, the second switches the language and expects the same structure
 * in Chinese.
 */
import { afterAll, expect, test } from 'vitest'
import '../../base/cloud/fake-page'
import { switchUiLanguage } from '../../base/i18n/switch-language'
import { buildMailPrompt, emptyMailForms } from './mail-prompts'

// The language outlives a test, and the second one leaves it at Chinese.
afterAll(() => switchUiLanguage('en'))

test('a prompt tells the agent the task, and leaves out details that the user has not given', () => {
  // Drops the role, skill and settings lines, which open each prompt.
  const lines = (prompt: string) => prompt.split('\n').slice(3)
  const { compose, search } = emptyMailForms()
  // The blank `cc` loses its line, while `to` is passed on untrimmed and keeps its spaces.
  const mail = { ...compose, to: ' a@b.test ', cc: '  ', subject: 'Dock 4', bodyPrompt: 'One.\nTwo.' }
  expect(lines(buildMailPrompt('compose', mail, 'mira@kelvane.test'))).toEqual([
    'Mail is sent from: mira@kelvane.test',
    '',
    'Task: Write and send an email',
    'To:  a@b.test ',
    'Subject: Dock 4',
    'Tone: Formal',
    'What to write:',
    'One.',
    'Two.',
    '',
    'If something is missing, write a draft first and ask me. Don’t send it on your own.',
  ])
  expect(lines(buildMailPrompt('search', { ...search, subjectKeyword: ' pallets ' }, ''))).toEqual([
    '',
    'Task: Search for emails',
    'Word in the subject: pallets',
    'Period: Last 7 days',
    'Unread only: Yes',
    '',
    'Give me summaries of the matching emails first, then suggest what to do next.',
  ])
  // An emptied goal keeps its label, unlike the optional details of a search.
  expect(lines(buildMailPrompt('triage', { recentRange: 'days3', goal: '' }, ''))).toContain('Goal:')
  expect(buildMailPrompt('custom', { request: ' Sort it. ' }, '').endsWith('\nSort it.')).toBe(true)
})

test('the prompt is in the user’s language, so that the answer comes in it', async () => {
  await switchUiLanguage('zh')
  // Without a sender its line is missing, so the fourth line dropped here is the empty one before
  // the task.
  expect(buildMailPrompt('triage', emptyMailForms().triage, '').split('\n').slice(4)).toEqual([
    '任务类型：整理收件箱',
    '时间范围：最近 7 天',
    '整理目标：请按优先级整理，并提炼出待办事项',
    '',
    '请按优先级整理，并提炼出待办事项、风险提醒和建议跟进动作。',
  ])
})

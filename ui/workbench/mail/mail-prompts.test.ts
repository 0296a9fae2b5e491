import { expect, test } from 'vitest'
import { buildMailPrompt, EMPTY_MAIL_FORMS } from './mail-prompts'

test('a prompt tells the agent the task, and leaves out what the user has left empty', () => {
  const lines = (prompt: string) => prompt.split('\n').slice(3)
  const { compose, search } = EMPTY_MAIL_FORMS
  const mail = { ...compose, to: ' a@b.test ', cc: '  ', subject: 'Dock 4', bodyPrompt: 'One.\nTwo.' }
  expect(lines(buildMailPrompt('compose', mail, 'mira@kelvane.test'))).toEqual([
    '当前发件邮箱：mira@kelvane.test',
    '',
    '任务类型：撰写并发送邮件',
    '收件人： a@b.test ',
    '主题：Dock 4',
    '语气：正式',
    '正文要求：',
    'One.',
    'Two.',
    '',
    '如果信息不足，先生成草稿并向我确认，不要擅自发送。',
  ])
  expect(lines(buildMailPrompt('search', { ...search, subjectKeyword: ' pallets ' }, ''))).toEqual([
    '',
    '任务类型：搜索邮件',
    '主题关键词：pallets',
    '时间范围：最近 7 天',
    '仅未读：是',
    '',
    '请先返回符合条件的邮件摘要，再根据结果给出下一步建议。',
  ])
  expect(buildMailPrompt('custom', { request: ' Sort it. ' }, '').endsWith('\nSort it.')).toBe(true)
})

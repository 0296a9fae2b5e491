import { expect, test } from 'vitest'
import '../../base/cloud/fake-page'
import { getTranslator } from '../../base/i18n/i18n'
import { classifySummaryTone, normalizeSummaryMarkdown, splitSummarySections } from './summary-document'

const read = (text: string) => splitSummarySections(normalizeSummaryMarkdown(text), getTranslator())

test('plain text with titles on their own lines becomes a titled document', () => {
  expect(read('会议纪要：产品周会\r\n大家都在\r\n讨论要点：\r\n- 价格\r\n待办事项\r\n- 打电话')).toEqual({
    docTitle: '会议纪要：产品周会',
    preface: '大家都在',
    sections: [
      { id: '0-讨论要点', title: '讨论要点', markdown: '- 价格', tone: 'normal' },
      { id: '1-待办事项', title: '待办事项', markdown: '- 打电话', tone: 'todo' },
    ],
  })
})

test('Markdown is cut at its second-level headings and nowhere else', () => {
  const text = '# Pilot\r\nIt starts.\r\n## Plan\r\n### Week 1\r\n待办事项\r\n## \r\n##  \r\nlast'
  expect(read(text)).toMatchObject({
    docTitle: 'Pilot',
    preface: 'It starts.',
    sections: [
      { title: 'Plan', markdown: '### Week 1\n待办事项\n##' },
      { title: 'Untitled Section', markdown: 'last' },
    ],
  })
})

test.each([
  ['', 'Meeting Summary', '', []],
  ['Nothing was decided.', 'Meeting Summary', '', ['Content']],
  ['\n# Late title\n## Plan', 'Meeting Summary', '# Late title', ['Plan']],
  ['# **会议纪要**\n## **一、待办：**预算\n## 张**的建议', '会议纪要', '', ['一、待办：预算', '张**的建议']],
  ['## 张**、李**的发言\n## 张**：**预算**', 'Meeting Summary', '', ['张**、李**的发言', '张**：预算']],
  [
    '## **Projekt „Nordlicht“**\n## 1. **Budget **📊',
    'Meeting Summary',
    '',
    ['Projekt „Nordlicht“', '1. Budget 📊'],
  ],
  [`会议纪要：${'很长'.repeat(10)}\n会议纪要`, 'Meeting Summary', '', ['Content']],
])('%j has the title "%s"', (text, docTitle, preface, titles) => {
  const { sections, ...head } = read(text)
  expect(head).toEqual({ docTitle, preface })
  expect(sections.map(({ title }) => title)).toEqual(titles)
})

test('a text without second-level headings is one section, without its title line', () =>
  expect(read('# Pilot\n### Week 1\nIt starts.').sections).toMatchObject([
    { title: 'Content', markdown: '### Week 1\nIt starts.' },
  ]))

test.each([
  ['重要决策或结论', 'decision'],
  ['下一步计划', 'todo'],
  ['TODO this week', 'todo'],
  ['风险与问题', 'risk'],
  ['会议主题', 'normal'],
])('a section "%s" is a matter of "%s"', (title, tone) => expect(classifySummaryTone(title)).toBe(tone))

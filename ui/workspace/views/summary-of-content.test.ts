import { expect, test } from 'vitest'
import { summaryOfContent } from './summary-of-content'

const CHINESE = '试点项目按计划推进，'.repeat(20)

test.each([
  ['has headings, but no Markdown', '## Risks\n\n- The **pilot** [1]\n- A plan', 'Risks The pilot A plan'],
  [
    'has the words of tables',
    '| 任务 | 负责人 |\n|---|---|\n| 冷库 | 张伟<br>李娜 |',
    '任务 负责人 冷库 张伟 李娜',
  ],
  ['ends after a word', `# Week 12\n${'words '.repeat(30)}`, `Week 12 ${'words '.repeat(22).trim()}…`],
  ['is full where blanks are rare', `# 本周概览\n\n${CHINESE}`, `本周概览 ${CHINESE.slice(0, 135)}…`],
])('a summary %s', (_, content, summary) => expect(summaryOfContent(content)).toBe(summary))

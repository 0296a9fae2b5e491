import type { CloudTexts } from './texts'

export const zh: CloudTexts = {
  locale: 'zh-CN',
  betweenSentences: '',
  task: (what, who, when) => `${what}（${who}，${when}）。`,
  figure: (what, now, goal) => `${what}：目前${now}，目标${goal}。`,
  tableHeads: { task: ['事项', '负责人', '期限'], figure: ['指标', '目前', '目标'] },
  summary: {
    title: topic => `会议纪要：${topic}`,
    decision: '会议结论',
    task: '待办事项',
    risk: '风险与问题',
    figure: '衡量方式',
    nothing: '没有记录到内容。',
    mindMap: '思维导图',
  },
}

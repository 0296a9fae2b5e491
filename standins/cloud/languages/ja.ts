import type { CloudTexts } from './texts'

export const ja: CloudTexts = {
  locale: 'ja-JP',
  betweenSentences: '',
  task: (what, who, when) => `${what}（${who}、${when}）`,
  figure: (what, now, goal) => `${what}：現在${now}、目標${goal}`,
  tableHeads: { task: ['内容', '担当', '期限'], figure: ['指標', '現在', '目標'] },
  summary: {
    title: topic => `議事録：${topic}`,
    decision: '決定事項',
    task: 'ToDo',
    risk: 'リスクと課題',
    figure: '評価方法',
    nothing: '記録された内容はありません。',
    mindMap: 'マインドマップ',
  },
}

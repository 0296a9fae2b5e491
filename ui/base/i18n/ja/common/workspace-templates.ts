import type { English, Translated } from '../../translated'

/** The templates that the AI workspace brings along, by their codes. */
export const builtInTemplates: Translated<English['builtInTemplates']> = {
  'mgmt-weekly': {
    name: '週報',
    description: '進捗、決定事項、リスク、経営層への依頼事項',
    sections: ['今週の概要', '進捗', '決定事項', 'リスクと課題', 'ToDo', '来週の予定', '経営層への依頼事項'],
  },
  'project-daily': {
    name: '日報',
    description: '簡潔な報告：本日の完了事項、課題、明日の予定',
    sections: ['本日の完了事項', '進行中', '課題・障害', '明日の予定', '支援が必要な事項'],
  },
  'risk-review': {
    name: 'リスクレビュー',
    description: 'リスクの一覧、担当者、対応策',
    sections: ['現状', '特に重要なリスク', '解決済み', '対応策と担当者', '今後の確認事項'],
  },
  'mgmt-brief-9': {
    name: '経営層への報告',
    description: '要点、進捗、リスク、判断が必要な事項',
    sections: [
      '表紙',
      '要点',
      'プロジェクトの進捗',
      '完了事項',
      '主要な数値',
      'リスク',
      '未解決の論点',
      '来週の予定',
      '判断が必要な事項',
    ],
  },
  'status-update-6': {
    name: 'プロジェクトの状況',
    description: '簡易版：要点、進捗、リスク、予定',
    sections: ['表紙', '要点', '今週の進捗', 'リスクと課題', '来週の予定', '支援が必要な事項'],
  },
  'risk-deepdive-8': {
    name: 'リスクの詳細',
    description: 'リスクと決定事項を最初に提示',
    sections: [
      '表紙',
      '現状',
      '特に重要なリスク',
      '影響の大きさ',
      '対応策',
      '未解決の課題',
      '判断が必要な事項',
      '出典',
    ],
  },
}

import type { English, Translated } from '../../translated'

/** What the AI workspace itself says about questions, tasks and conversations. */
export const notices: Translated<English['notices']> = {
  analysing: 'ご依頼の内容を確認しています…',
  runningTasks: 'タスクを実行しています…',
  writingReport: 'レポートを作成しています…',
  makingSlides: 'スライドを作成しています…',
  stopWaiting: 'タスクの作成が終わりしだい停止します…',
  stopping: 'タスクを停止しています。サービスの確認を待っています…',
  stopped: 'タスクを停止しました',
  runStopped: 'タスクを停止しました',
  stopFailed: 'タスクを停止できませんでした',
  noDevice: '会議ナレッジを使うには、先にデバイスを追加して選択してください',
  otherDevice: '保存されている会話は、別のデバイスまたは環境のものです',
  sendFailed: 'ネットワークまたはサービスに問題があります。入力内容は残っています。もう一度お試しください。',
  tasksFailed: 'タスクを実行できませんでした。もう一度お試しください。',
  reportFailed: 'レポートを作成できませんでした。もう一度お試しください。',
  slidesFailed: 'スライドを作成できませんでした。もう一度お試しください。',
  noPageCount: '構成案にスライドの枚数がありません。構成案を作成し直してください。',
  reportTemplate: 'テンプレートを「{{name}}」に変更しました（{{count}} 章）：',
  slidesTemplate: 'テンプレートを「{{name}}」に変更しました（{{count}} 枚）',
}

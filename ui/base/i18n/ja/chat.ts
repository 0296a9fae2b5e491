import type { English, Translated } from '../translated'

/** The chat page and its history. */
export const chat: Translated<English['chat']> = {
  gatewayNotRunning: 'ゲートウェイは停止しています',
  gatewayRequired: 'Agent と会話するには、ゲートウェイを起動してください。',
  welcome: {
    title: 'AIアシスタントとチャット',
    subtitle: '何をお手伝いしましょうか？',
    askQuestions: '質問・相談',
    brainstorming: '複数の Agent で並行作業',
  },
  thinking: '思考過程',
  processingTools: 'ツールの結果を処理しています...',
  restNotShown: '残りは表示されていません。「コピー」で全文を取得できます。',
  file: 'ファイル',
  openFile: 'ファイルを開く',
  errors: {
    noResponse:
      'モデルから応答がありません。プロバイダーが利用できないか、API キーの利用枠が不足している可能性があります。プロバイダーの設定を確認してください。',
    unknown: 'エラーが発生しました',
    notSent: 'メッセージを送信できませんでした',
    givenBack: 'メッセージ「{{words}}」を送信できませんでした。元のチャットの入力欄に戻しました。',
  },
  toolbar: {
    currentAgent: '現在の Agent: {{agent}}',
    refresh: 'チャットを更新',
    showThinking: '思考過程を表示',
    hideThinking: '思考過程を隠す',
  },
  composer: {
    gatewayStates: {
      stopped: '停止中',
      starting: '起動中',
      reconnecting: '再接続中',
      error: 'エラー',
    },
    attachFiles: 'ファイルを添付',
    pickAgent: 'Agent を選択',
    agentPickerTitle: '次のメッセージを別の Agent に送る',
    targetChip: '@{{agent}}',
    clearTarget: '送信先の Agent を解除',
    send: '送信',
    stop: '停止',
    retryFailedAttachments: '失敗した添付ファイルを再試行',
    gatewayDisconnectedPlaceholder: 'ゲートウェイに接続されていません...',
    gatewayStatus: 'ゲートウェイ: {{state}} | ポート: {{port}} {{pid}}',
    gatewayConnected: '接続済み',
  },
  historyBuckets: {
    today: '今日',
    yesterday: '昨日',
    withinWeek: '1週間以内',
    withinTwoWeeks: '2週間以内',
    withinMonth: '1か月以内',
    older: '1か月以上前',
  },
  taskPanel: {
    emptyBody: '実行が始まると、Pendrix の思考過程・ツール・状態がここに表示されます。',
    status: {
      running: '実行中のステップが {{count}} 件あります',
    },
  },
}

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
  /** Suggestions in an empty chat. A query is a prompt for the composer. */
  quickActions: {
    heading: '👏 仕事の頼れる相棒',
    mail: {
      title: 'メールアシスタント',
      description: 'メールアカウントを接続して、メールの作成・確認・検索・整理ができます',
    },
    content: {
      title: '文章作成',
      description: 'どんな媒体の文章も、タイトルから本文、台本まで自由に作れます',
      query: `あなたは経験豊かなコンテンツ企画者であり、コピーライターです。私と一緒に文章を作ってください。すぐに書き始めないでください。

まず、足りない情報を確かめてください。
- テーマ：どんな話題、製品、イベント、意見について書くか
- 媒体：どこに載せるか（SNS、ブログ、ショート動画、台本など）
- 読者：誰に向けた文章で、何を一番気にしているか
- 目的：おすすめ、販売、フォロワーを増やす、知ってもらう、ブランドの声を作る、イベントの告知など
- 文体：専門的、気軽、鋭い、温かい、そのほか感じ取った調子
- 素材：強み、キーワード、事例、避ける言葉、ブランドについて必ず書くこと

質問は何回かに分け、1 回に 2、3 問ずつにしてください。具体的で答えやすい質問にし、選べる案も添えてください。短いテーマだけを伝えたときは、聞き返すだけでなく、先にいくつか方向を提案してください。

次に、十分に分かったら、今回の内容を数文でまとめ、始めてよいか私に確認してください。

最後に、私が同意してから書いてください。特に指定がなければ、次のものをお願いします。
1. 文体の違うタイトルを 3〜5 案
2. 読者を引き込む書き出し
3. 本文の全体
4. 必要に応じて、行動の呼びかけ、印象に残る一文、要約、コメントを促す問いかけ
5. ほかの媒体にも合うときは、その媒体向けに書き換える案

文体に制限はありません。友人との会話のように自然に導き、表への記入は求めないでください。`,
    },
  },
  thinking: '思考過程',
  processingTools: 'ツールの結果を処理しています...',
  showInFolder: 'フォルダーに表示',
  closePicture: '閉じる',
  restNotShown: '残りは表示されていません。「コピー」で全文を取得できます。',
  file: 'ファイル',
  openFile: 'ファイルを開く',
  errors: {
    requestFailed: 'リクエストに失敗しました。しばらくしてからお試しください。',
    noResponse:
      'モデルから応答がありません。プロバイダーが利用できないか、API キーの利用枠が不足している可能性があります。プロバイダーの設定を確認してください。',
    unknown: 'エラーが発生しました',
    notSent: 'メッセージを送信できませんでした',
    givenBack: 'メッセージ「{{words}}」を送信できませんでした。元のチャットの入力欄に戻しました。',
    notDeleted: 'チャットを削除できませんでした：{{reason}}',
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
    emptyBody: '実行が始まると、Kelvane の思考過程・ツール・状態がここに表示されます。',
    status: {
      running: '実行中のステップが {{count}} 件あります',
    },
  },
}

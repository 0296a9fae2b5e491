import type { English, Translated } from '../../translated'

/** The devices page and the pairing wizard. */
export const devices: Translated<English['devices']> = {
  management: {
    footerPrivacy: 'プライバシーポリシー',
    footerTerms: '利用規約',
    defaultDeviceName: 'カメラデバイス',
    snLabel: 'SN',
    modelLabel: '型番',
    detailTitle: 'デバイスの詳細',
    introLabel: '製品概要',
    productIntroDesc:
      '会議やオフィスでの利用に適したスマートカメラです。高画質での撮影、AI会議機能、デバイス単位の権限管理に対応しています。詳しい仕様や機能は、メーカーの正式な資料をご確認ください。',
    recordingStorage: '録音ファイル容量',
  },
  bindStatus: {
    unbound: '未バインド',
    bound: 'バインド済み',
    others: '他人のデバイス',
  },
  activity: {
    inactive: '未接続',
    active: '接続済み',
  },
  myDevices: 'マイデバイス',
  addDevice: 'デバイスを追加',
  cameraCategory: 'AI Camera',
  deviceCount: '{{count}}台',
  unbind: 'バインド解除',
  empty: {
    title: '紐付け済みのデバイスがありません',
    description: 'AI Camera を USB で接続し、現在のアカウントに紐付けると、アプリを使い始められます',
    add: 'デバイスを追加',
  },
  dialog: {
    renameTitle: 'デバイス名を変更',
    deviceName: 'デバイス名',
    deviceNamePlaceholder: '例：マイ MacBook',
    nameMaxLength: '名前は最大{{count}}文字です',
    nameRequired: 'デバイス名を入力してください',
    unbindTitle: 'バインドを解除しますか？',
    unbindMessage:
      'バインドを解除すると、このデバイスで会議を録音できなくなります。再び使うには、もう一度アカウントにバインドしてください。',
    unbindConfirm: '解除する',
  },
  toast: {
    renameFailed: 'デバイス名を変更できませんでした。しばらくしてから再度お試しください。',
    unbindFailed: 'デバイスの紐付けを解除できませんでした',
    unbindRecording: 'このデバイスは録音中です。録音を終了してから紐付けを解除してください。',
  },
  wizard: {
    stepSearch: 'デバイス検索',
    stepSelect: 'デバイス選択',
    stepPair: 'ペアリング',
    stepDone: '完了',
    searchingTitle: 'デバイスを検索しています...',
    searchingHint:
      'USB 接続の AI Camera を検索しています。デバイスが正しく接続されていることを確認してください',
    searchingStatus: '検索中...',
    notFoundTitle: 'デバイスが見つかりません',
    notFoundHint: 'USB 接続の AI Camera を検出できませんでした。次の点を確認してください：',
    notFoundTip1: '1. AI Camera がパソコンに USB で接続されているか確認する',
    notFoundTip2: '2. 別の USB ポートを試す',
    notFoundTip3: '3. USB ケーブルに問題がないか確認する',
    research: '再検索',
    foundTitle: 'デバイスが見つかりました',
    foundHint: 'USB で接続されているデバイスの中から、アカウントに紐付けるものを選択してください',
    bind: '紐付け',
    boundToOthers: '他のアカウントに紐付け済み',
    previous: '戻る',
    pairingTitle: 'ペアリングと紐付けを行っています...',
    pairingHint: '{{model}} (SN: {{sn}}) とペアリングしています。完了後に現在のアカウントへ紐付けます',
    pairingStatus: '安全な接続を確立しています...',
    pairFailedTitle: '紐付けに失敗しました',
    pairFailedHint:
      'デバイスを現在のアカウントに紐付けられませんでした。接続が切れたか、サーバーを利用できない可能性があります',
    pairSuccessTitle: '紐付けに成功しました',
    pairSuccessHint: 'デバイスを現在のアカウントに紐付けました。デバイス一覧で確認できます',
    closeNow: '今すぐ閉じる',
    autoCloseIn: '{{count}}秒後に自動で閉じます',
  },
}

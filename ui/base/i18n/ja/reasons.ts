import type { English, Translated } from '../translated'

/** Why something has failed. */
export const reasons: Translated<English['reasons']> = {
  invalidJson: '{{path}} は有効な JSON ではありません。エディターで修正してから、もう一度お試しください。',
  unreadableFile: '{{path}} を読み取れません: {{reason}}',
  readOnlyFile: '{{path}} は読み取り専用のため、保存されませんでした。',
  otherEncoding:
    '{{path}} の文字コードが UTF-8 ではありません。エディターで UTF-8 として保存してから、もう一度お試しください。',
  openQuote: '{{path}} に閉じられていない引用符があります。エディターで閉じてから、もう一度お試しください。',
  busyFile: '別のプログラムが {{path}} に書き込み続けています。閉じてから、もう一度お試しください。',
  diskFull: 'ディスクの空き容量がありません。空き容量を増やしてから、もう一度お試しください。',
  secureStorage: 'このパソコンの安全な保管場所を利用できません',
  offline: 'ネットワークに接続できません。接続をご確認ください。',
  unreachable: '{{host}} に接続できません（{{reason}}）',
  portTaken: 'ポート {{port}} は別のプログラムが使用しています。閉じてから、もう一度お試しください。',
  otherUsersGateway: 'このパソコンの別のユーザーが、ポート {{port}} でゲートウェイを実行しています。',
  noRuntime: 'Agent の実行環境がインストールされていません。',
  gatewayFailed: 'ゲートウェイを起動できませんでした。詳しくは設定のログをご覧ください。',
  signInTimeout: 'ログインに時間がかかりすぎました。もう一度やり直してください。',
  signInFailed: 'プロバイダーがログインを拒否しました（{{reason}}）',
  keyRequired: 'API キーを入力してください',
  noProviderThere: 'このアドレスではモデルプロバイダーが応答しません',
  connectionError: '接続に失敗しました（{{reason}}）',
  noBotToken: 'ボットのトークンを入力してください',
  noAllowedUser: 'ユーザー ID を 1 つ以上入力してください',
  badBotToken: 'ボットのトークンが正しくありません',
  userToken: 'このトークンはボットではなく、ユーザーのものです',
  botTaken: 'このボットは別の Agent が使用しています。Agent ごとに別のボットが必要です。',
  whatsappLoggedOut:
    'このパソコンは WhatsApp からログアウトされました。もう一度 QR コードを読み取って接続してください。',
  whatsappSilent: 'WhatsApp から応答がありません。しばらくしてからお試しください。',
  whatsappMissing: 'このバージョンの Kelvane は WhatsApp に接続できません。',
  registrySilent: 'スキルの配布元から応答がありません。しばらくしてからお試しください。',
  gone: 'すでに存在しません。ページを更新してください。',
}

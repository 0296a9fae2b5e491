import type { English, Translated } from '../../translated'

/** Updates of the application. */
export const updates: Translated<English['updates']> = {
  title: '更新',
  currentVersion: '現在のバージョン',
  autoCheck: '更新を自動で確認',
  autoCheckDesc: '起動時に更新を確認します。',
  autoDownload: '自動更新',
  autoDownloadDesc: '更新を自動でダウンロードしてインストールします。',
  status: {
    checking: '更新を確認しています...',
    available: '新しいバージョン {{version}} があります',
    downloaded: '{{version}} をダウンロードしました',
    latest: '最新バージョンです',
    failed: '更新を確認できませんでした',
    installFailed: 'インストーラーを起動できませんでした。もう一度お試しください。',
    downloading: '{{version}} をダウンロードしています',
    autoInstalling: '{{seconds}}秒後にインストールします',
  },
  action: {
    check: '更新を確認',
    checking: '確認中...',
    download: '更新をダウンロード',
    install: '今すぐインストール',
    cancelAutoInstall: 'キャンセル',
    retry: '再試行',
    openLog: 'ログを開く',
    downloading: 'ダウンロード中...',
  },
  log: 'ログ: {{path}}',
  whatsNew: '更新内容：',
  errorDetails: 'エラーの詳細：',
  help: '「自動更新」を有効にすると、ダウンロードとインストールが自動で行われます。',
}

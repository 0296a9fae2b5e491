import type { English, Translated } from '../translated'

/** The agents page. */
export const agents: Translated<English['agents']> = {
  title: 'Agents',
  subtitle:
    'Agent ごとに専用のチャンネル・ワークスペース・モデルを設定できます。ガイドファイルと認証情報はメイン Agent から引き継げます。設定はチャットでいつでも変更できます。',
  refresh: '更新',
  addAgent: 'Agent を追加',
  gatewayWarning: 'ゲートウェイが停止しています。Agent やチャンネルの変更は、反映が遅れることがあります。',
  defaultBadge: 'デフォルト',
  inherited: '継承',
  none: 'なし',
  noModel: '未設定',
  modelLine: 'モデル: {{model}}{{suffix}}',
  channelsLine: 'チャンネル: {{channels}}',
  deleteAgent: 'Agent を削除',
  settings: '設定',
  creating: '作成中...',
  createDialog: {
    title: 'Agent を追加',
    description:
      '名前を入力して Agent を作成します。ワークスペースのガイドファイルと実行環境の認証設定は、メイン Agent から引き継げます。',
    nameLabel: 'Agent 名',
    namePlaceholder: 'コーディング担当',
    inheritWorkspaceLabel: 'ワークスペースを引き継ぐ',
    inheritWorkspaceDescription: 'メイン Agent からガイドファイル（SOUL.md、AGENTS.md）をコピーします。',
  },
  deleteDialog: {
    title: 'Agent を削除しますか？',
    message:
      '「{{name}}」を完全に削除します。関連するワークスペース・実行環境・セッションのファイルも削除されます。',
  },
  settingsDialog: {
    title: '{{name}} の設定',
    description: 'Agent の名前を変更し、紐づいているチャンネルを確認できます。',
    nameLabel: 'Agent 名',
    agentIdLabel: 'Agent ID',
    modelLabel: 'モデル',
    modelProviderLabel: 'プロバイダー',
    modelProviderEmpty: 'プロバイダーのアカウントが設定されていません。「モデル」ページで追加してください。',
    modelIdPlaceholder: 'model-id',
    modelOverrideLabel: 'モデルの個別指定',
    modelOverridePlaceholder: 'provider/model（例：openrouter/openai/gpt-5.4）',
    saveModelOverride: 'モデルを保存',
    mainAccount: 'メインアカウント',
    channelsTitle: 'チャンネル',
    channelsDescription:
      'この一覧は表示のみです。チャンネルのアカウントと紐づけは、「チャンネル」ページで管理できます。',
    noChannels: 'この Agent に紐づいているチャンネルはまだありません。',
    channelsManagedInChannels:
      'この Agent にはチャンネルが紐づいています。アカウントごとの紐づけは、「チャンネル」ページで管理できます。',
  },
  removeChannelDialog: {
    title: 'チャンネルを削除しますか？',
    message: '「{{name}}」の現在の設定が削除されます。',
  },
  toast: {
    agentCreated: 'Agent を作成しました',
    agentCreateFailed: 'Agent の作成に失敗しました: {{error}}',
    agentUpdated: 'Agent を更新しました',
    agentUpdateFailed: 'Agent の更新に失敗しました: {{error}}',
    agentDeleted: 'Agent を削除しました',
    agentDeleteFailed: 'Agent の削除に失敗しました: {{error}}',
    agentModelIdRequired: 'モデル ID を入力してください',
    agentModelUpdateFailed: 'Agent のモデルの更新に失敗しました：{{error}}',
    agentModelResetFailed: 'Agent のモデルのリセットに失敗しました：{{error}}',
    channelAssignFailed: 'チャンネルの紐づけに失敗しました: {{error}}',
    channelRemoveFailed: 'チャンネルの削除に失敗しました: {{error}}',
  },
}

import type { English, Translated } from '../../translated'

/** The gateway's notices and the device-pairing banner. */
export const gateway: Translated<English['gateway']> = {
  interrupted: {
    stopped: '回答を停止しました。ゲートウェイが切断または停止されました。再び動作し始めたら続けてください。',
    stoppedByUser: '回答を停止しました。ゲートウェイが手動で停止されました。',
    failed:
      '回答が中断されました。ゲートウェイでエラーが発生しました{{reason}}。しばらくしてからお試しください。',
    connectionFailed:
      '回答が中断されました。ゲートウェイへの接続に問題があります{{reason}}。しばらくしてからお試しください。',
    restartFailed: '回答が中断されました。ゲートウェイを再起動できませんでした{{reason}}。',
    stopFailed: '回答が中断されました。ゲートウェイを停止できませんでした{{reason}}。',
    reason: '（{{reason}}）',
  },
  notRunning: 'ゲートウェイは停止しています',
  devicePairing: {
    repairLocalDevice: 'ツールを承認するには、このパソコンをもう一度承認してください。',
    repairPairedDevice: 'このデバイスは以前にペアリングされています。続けるには、もう一度承認してください。',
    waitingApproval: 'OpenClaw がデバイスのペアリング承認を待っています...',
    defaultScopes: 'デフォルトの権限',
    title: 'ペアリングの承認が必要です',
    pendingCount: '（{{count}}件保留中）',
    deviceInfo: 'デバイス: {{device}} ・ 権限: {{scopes}}',
    approved: 'デバイスのペアリングを承認しました',
    approveFailed: '承認に失敗しました: {{error}}',
    rejected: 'デバイスのペアリングを拒否しました',
    rejectFailed: '拒否に失敗しました: {{error}}',
    reject: '拒否',
    rejecting: '拒否しています...',
    approve: '承認',
    approving: '承認しています...',
  },
  warning: 'ゲートウェイが停止しています。',
  starting: 'ゲートウェイを起動しています...',
  notRunningDesc: 'このページを使うには、ゲートウェイを起動してください。',
}

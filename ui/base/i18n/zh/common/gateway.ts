import type { English, Translated } from '../../translated'

/** The gateway's notices and the device-pairing banner. */
export const gateway: Translated<English['gateway']> = {
  interrupted: {
    stopped: '生成已停止：Gateway 已断开或已停止，请重新启动后再继续。',
    stoppedByUser: '生成已停止：Gateway 已手动停止。',
    failed: '生成已中断：Gateway 发生错误{{reason}}，请稍后重试。',
    connectionFailed: '生成已中断：Gateway 连接异常{{reason}}，请稍后重试。',
    restartFailed: '生成已中断：Gateway 重启失败{{reason}}。',
    stopFailed: '生成已中断：停止 Gateway 时发生错误{{reason}}。',
    reason: '（{{reason}}）',
  },
  notRunning: '网关未运行',
  devicePairing: {
    repairLocalDevice: '需要重新批准本机，才能继续授权工具。',
    repairPairedDevice: '该设备曾配对过，请重新批准以继续。',
    waitingApproval: 'OpenClaw 正在等待批准设备配对…',
    defaultScopes: '默认权限',
    title: '需要设备配对授权',
    pendingCount: '（{{count}} 个待处理）',
    deviceInfo: '设备：{{device}} · 权限：{{scopes}}',
    approved: '已批准设备配对',
    approveFailed: '批准失败：{{error}}',
    rejected: '已拒绝设备配对',
    rejectFailed: '拒绝失败：{{error}}',
    reject: '拒绝',
    rejecting: '拒绝中…',
    approve: '批准',
    approving: '批准中…',
  },
  warning: '网关未运行。',
  starting: '网关正在启动…',
  notRunningDesc: '请先启动网关，再使用此页面。',
}

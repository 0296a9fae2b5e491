import type { English, Translated } from '../../translated'

/** The meeting service's business codes. */
export const httpBizError: Translated<English['httpBizError']> = {
  1001: '参数无效',
  1002: '内部错误',
  1004: '服务端繁忙',
  2001: '登录已过期，请重新登录',
  2003: '没有权限',
  3001: '会议不存在',
  4003: '录音尚未上传完成',
  6001: '会议纪要已存在或生成中',
  6002: '会议纪要不存在',
  6003: 'ASR 未就绪，无法生成纪要',
  7001: '存储额度不足',
  7103: '没有可用的录音',
  7104: '会话未结束，暂不可操作',
  7105: 'ASR 未就绪，无法翻译',
  7106: 'ASR 文本为空，无法翻译',
}

/** The codes of the socket that a recording is sent over. */
export const recordWsBizError: Translated<English['recordWsBizError']> = {
  1001: '参数无效，请检查操作和音频格式',
  1003: '录音服务繁忙，正在恢复',
  1004: '服务端繁忙，请稍后重试',
  2001: '设备令牌无效，请重新绑定设备，或刷新后重试',
  2003: '没有访问该会议的权限',
  3001: '该会议已无法继续录音，请开始新会议',
  3002: '会议操作失败，当前状态可能不允许录音',
  4001: '录音操作失败',
  7001: '存储额度不足，无法创建会议',
}

/** The codes of the socket that live transcription and translation come from. */
export const meetingWsBizError: Translated<English['meetingWsBizError']> = {
  1001: '参数无效，请检查订阅操作',
  1002: '内部错误，请稍后重试',
  1003: '操作失败，请重试',
  2001: '身份验证失败，请检查登录状态或重新登录',
  3001: '会议不存在',
  4002: '音频处理失败',
}

import type { English, Translated } from '../translated'

/** The chat page and its history. */
export const chat: Translated<English['chat']> = {
  gatewayNotRunning: '网关未运行',
  gatewayRequired: '启动网关后，即可与 Agent 对话。',
  welcome: {
    title: 'AI 助手对话',
    subtitle: '我能为你做些什么？',
    askQuestions: '处理任务',
    brainstorming: '多智能体协作',
  },
  thinking: '思考过程',
  processingTools: '正在处理工具结果…',
  restNotShown: '其余内容未显示，点击“复制”可获取全文。',
  file: '文件',
  openFile: '打开文件',
  errors: {
    noResponse: '模型没有响应。提供商可能暂时不可用，或 API 密钥的额度不足。请检查提供商设置。',
    unknown: '发生错误',
    notSent: '消息发送失败',
    givenBack: '消息“{{words}}”未能发送，已放回原对话的输入框。',
  },
  toolbar: {
    currentAgent: '当前 Agent：{{agent}}',
    refresh: '刷新对话',
    showThinking: '显示思考过程',
    hideThinking: '隐藏思考过程',
  },
  composer: {
    gatewayStates: {
      stopped: '已停止',
      starting: '启动中',
      reconnecting: '重新连接中',
      error: '出错',
    },
    attachFiles: '添加文件',
    pickAgent: '选择 Agent',
    agentPickerTitle: '将下一条消息发给其他 Agent',
    targetChip: '@{{agent}}',
    clearTarget: '取消指定 Agent',
    send: '发送',
    stop: '停止',
    retryFailedAttachments: '重试失败的文件',
    gatewayDisconnectedPlaceholder: '网关未连接…',
    gatewayStatus: '网关：{{state}} | 端口：{{port}} {{pid}}',
    gatewayConnected: '已连接',
  },
  historyBuckets: {
    today: '今天',
    yesterday: '昨天',
    withinWeek: '一周内',
    withinTwoWeeks: '两周内',
    withinMonth: '一个月内',
    older: '更早',
  },
  taskPanel: {
    emptyBody: '执行开始后，Pendrix 将在此显示思考过程、工具调用及流转状态。',
    status: {
      running: '{{count}} 个活动步骤',
    },
  },
}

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
  /** Suggestions in an empty chat. A query is a prompt for the composer. */
  quickActions: {
    heading: '👏 你的工作好搭子',
    mail: { title: '邮件助手', description: '先连接邮箱，再进行发信、查信、搜索与收件箱整理' },
    content: {
      title: '内容创作',
      description: '自由发挥，不做限制，支持多平台文案、标题、正文等内容创作',
      query: `你现在是一位资深内容策划和新媒体文案。请用共创的方式和我一起完成内容创作，不要一上来就直接写。

第一步，先了解还缺少的信息：
- 主题：要写的话题、产品、活动或观点是什么
- 平台：打算发布在哪里，例如社交媒体图文、公众号长文、短视频口播、视频脚本
- 受众：写给谁看，他们最关心什么
- 目标：种草、转化、涨粉、曝光、塑造品牌声音，还是为活动预热
- 风格：专业、轻松、犀利、温暖，或者其他你能感受到的语气
- 素材：卖点、关键词、案例、需要避开的词，以及必须出现的品牌表述

提问的要求：分几轮问，每轮只问两三个问题；问题要具体、容易回答，并顺手给出一些可选的思路。如果我只给了一个很短的主题，请先给出几个可以展开的方向，而不是只反问我。

第二步，信息足够之后，先用几句话总结这次的创作任务，并明确问我是否可以开始。

第三步，得到我的确认之后再输出，默认包括：
1. 三到五个不同风格的标题
2. 一个抓人的开头
3. 一篇完整的正文
4. 需要时，再加上行动号召、金句、内容摘要和引导评论区互动的话术
5. 如果内容适合多个平台，请给出改写成其他平台版本的建议

整个过程不限制风格，像朋友聊天一样自然地引导我，不要让我填表格。`,
    },
  },
  thinking: '思考过程',
  processingTools: '正在处理工具结果…',
  showInFolder: '在文件夹中显示',
  closePicture: '关闭',
  restNotShown: '其余内容未显示，点击“复制”可获取全文。',
  file: '文件',
  openFile: '打开文件',
  errors: {
    requestFailed: '请求失败，请稍后重试。',
    noResponse: '模型没有响应。提供商可能暂时不可用，或 API 密钥的额度不足。请检查提供商设置。',
    unknown: '发生错误',
    notSent: '消息发送失败',
    givenBack: '消息“{{words}}”未能发送，已放回原对话的输入框。',
    notDeleted: '对话删除失败：{{reason}}',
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
    emptyBody: '执行开始后，Kelvane 将在此显示思考过程、工具调用及流转状态。',
    status: {
      running: '{{count}} 个活动步骤',
    },
  },
}

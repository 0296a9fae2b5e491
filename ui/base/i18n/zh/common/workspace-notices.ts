import type { English, Translated } from '../../translated'

/** What the AI workspace itself says about questions, tasks and conversations. */
export const notices: Translated<English['notices']> = {
  analysing: '正在分析请求…',
  runningTasks: '正在执行任务…',
  writingReport: '正在生成报告…',
  makingSlides: '正在生成 PPT…',
  stopWaiting: '已请求停止，正在等待任务创建…',
  stopping: '正在停止任务，等待服务确认…',
  stopped: '任务已停止',
  runStopped: '任务已中止',
  stopFailed: '停止任务失败，请重试。',
  noDevice: '请先绑定并选择设备后再使用 AI 智库',
  otherDevice: '保存的对话与当前设备或环境不匹配',
  sendFailed: '网络或接口失败，已保留你的输入，请重试。',
  tasksFailed: '任务执行失败，请重试。',
  reportFailed: '报告生成失败，请重试。',
  slidesFailed: 'PPT 生成失败，请重试。',
  noPageCount: 'PPT 大纲缺少目标页数，请重新生成大纲。',
  reportTemplate: '已切换为「{{name}}」模板（{{count}} 章）：',
  slidesTemplate: '已切换为「{{name}}」模板，建议生成 {{count}} 页 PPT',
}

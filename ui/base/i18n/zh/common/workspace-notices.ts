import type { English, Translated } from '../../translated'

/** What the AI workspace itself says about questions, tasks and conversations. */
export const notices: Translated<English['notices']> = {
  analysing: '正在分析需求…',
  runningTasks: '正在执行任务…',
  writingReport: '正在生成报告…',
  makingSlides: '正在生成 PPT…',
  stopWaiting: '已请求停止，正在等待任务创建完成…',
  stopping: '正在停止任务，等待服务端确认…',
  stopped: '任务已停止',
  stopFailed: '任务停止失败',
  noDevice: '请先绑定并选择设备，再使用 AI 智库',
  otherDevice: '保存的对话属于其他设备或环境',
  sendFailed: '网络或服务异常，输入的内容已保留，请重试',
  tasksFailed: '任务执行失败，请重试',
  reportFailed: '报告生成失败，请重试',
  slidesFailed: 'PPT 生成失败，请重试',
  noPageCount: '大纲缺少目标页数，请重新生成大纲',
  reportTemplate: '已更换为模板“{{name}}”，共 {{count}} 个章节：',
  slidesTemplate: '已更换为模板“{{name}}”，共 {{count}} 页',
}

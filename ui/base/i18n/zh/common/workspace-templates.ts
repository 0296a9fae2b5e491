import type { English, Translated } from '../../translated'

/** The templates that the AI workspace brings along, by their codes. */
export const builtInTemplates: Translated<English['builtInTemplates']> = {
  'mgmt-weekly': {
    name: '管理层周报',
    description: '面向管理层的项目周报：进展、决策、风险与协调事项',
    sections: [
      '本周概览',
      '核心进展',
      '重要决策',
      '风险与问题',
      '待办事项',
      '下周计划',
      '需要管理层协调的事项',
    ],
  },
  'project-daily': {
    name: '项目日报',
    description: '精简日报：今日完成、阻塞与明日计划',
    sections: ['今日完成', '进行中事项', '阻塞与风险', '明日计划', '需协同事项'],
  },
  'risk-review': {
    name: '风险评审纪要',
    description: '聚焦风险清单、责任人与缓解措施',
    sections: ['风险总览', '高优先级风险', '已关闭风险', '缓解措施与负责人', '跟踪计划'],
  },
  'mgmt-brief-9': {
    name: '管理层简报（9页）',
    description: '标准管理层汇报结构，含结论、进度、风险与决策事项',
    sections: [
      '封面',
      '核心结论',
      '项目进度',
      '已完成事项',
      '关键数据变化',
      '当前风险',
      '待解决问题',
      '下周计划',
      '需要管理层决策的事项',
    ],
  },
  'status-update-6': {
    name: '项目状态更新（6页）',
    description: '更短的状态同步：结论、进展、风险、计划',
    sections: ['封面', '核心结论', '本周进展', '风险与问题', '下周计划', '需支持事项'],
  },
  'risk-deepdive-8': {
    name: '风险深潜（8页）',
    description: '以风险与决策为主线的汇报片',
    sections: [
      '封面',
      '风险总览',
      '高优先级风险',
      '影响面分析',
      '缓解进展',
      '未关闭问题',
      '决策请求',
      '附录：来源摘要',
    ],
  },
}

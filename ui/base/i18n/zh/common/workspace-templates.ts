import type { English, Translated } from '../../translated'

/** The templates that the AI workspace brings along, by their codes. */
export const builtInTemplates: Translated<English['builtInTemplates']> = {
  'mgmt-weekly': {
    name: '周报',
    description: '进展、决策、风险，以及需要管理层支持的事项',
    sections: [
      '本周概览',
      '工作进展',
      '决策事项',
      '风险与问题',
      '待办事项',
      '下周计划',
      '需要管理层支持的事项',
    ],
  },
  'project-daily': {
    name: '日报',
    description: '简短汇报：今日完成、遇到的阻碍和明日计划',
    sections: ['今日完成', '进行中', '遇到的阻碍', '明日计划', '需要协助的事项'],
  },
  'risk-review': {
    name: '风险盘点',
    description: '风险清单、负责人和应对措施',
    sections: ['总体情况', '重点风险', '已解决的风险', '应对措施与负责人', '后续跟进'],
  },
  'mgmt-brief-9': {
    name: '管理层汇报',
    description: '核心结论、进展、风险和待决策事项',
    sections: [
      '封面',
      '核心结论',
      '已定决策',
      '完成情况',
      '关键数据',
      '风险',
      '未决问题',
      '下周计划',
      '待决策事项',
    ],
  },
  'status-update-6': {
    name: '项目进展',
    description: '精简版：核心结论、进展、风险和计划',
    sections: ['封面', '核心结论', '本周进展', '风险与问题', '下周计划', '需要的支持'],
  },
  'risk-deepdive-8': {
    name: '风险专题',
    description: '突出风险和决策',
    sections: [
      '封面',
      '总体情况',
      '重点风险',
      '影响量化',
      '应对措施',
      '未解决的问题',
      '待决策事项',
      '资料来源',
    ],
  },
}

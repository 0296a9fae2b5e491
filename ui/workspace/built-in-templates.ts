import type { DocumentKind, OutlineItem, WorkspaceTemplate } from '#contract/meeting-workspace'

const outline = (prefix: string, titles: string[]): OutlineItem[] =>
  titles.map((title, index) => ({ id: `${prefix}-${index + 1}`, title, enabled: true }))

const report = (
  fields: Omit<WorkspaceTemplate, 'kind' | 'outline'>,
  ...titles: string[]
): WorkspaceTemplate => ({ kind: 'report', ...fields, outline: outline('ro', titles) })

const deck = (
  fields: Omit<WorkspaceTemplate, 'kind' | 'outline'>,
  ...titles: string[]
): WorkspaceTemplate => ({ kind: 'ppt', ...fields, outline: outline('po', titles) })

const weekly = report(
  {
    templateCode: 'mgmt-weekly',
    templateName: '管理层周报',
    description: '面向管理层的项目周报：进展、决策、风险与协调事项',
    promptHint: '输出结构清晰的管理层周报，严格区分会议事实与推断。',
    pageOrSectionHint: 7,
    sortOrder: 10,
    defaultSelected: true,
  },
  '本周概览',
  '核心进展',
  '重要决策',
  '风险与问题',
  '待办事项',
  '下周计划',
  '需要管理层协调的事项',
)

const brief = deck(
  {
    templateCode: 'mgmt-brief-9',
    templateName: '管理层简报（9页）',
    description: '标准管理层汇报结构，含结论、进度、风险与决策事项',
    pageOrSectionHint: 9,
    sortOrder: 10,
    defaultSelected: true,
  },
  '01 封面',
  '02 核心结论',
  '03 项目进度',
  '04 已完成事项',
  '05 关键数据变化',
  '06 当前风险',
  '07 待解决问题',
  '08 下周计划',
  '09 需要管理层决策的事项',
)

/** Shown as they stand, whatever the language. */
const templates: readonly WorkspaceTemplate[] = [
  weekly,
  report(
    {
      templateCode: 'project-daily',
      templateName: '项目日报',
      description: '精简日报：今日完成、阻塞与明日计划',
      pageOrSectionHint: 5,
      sortOrder: 20,
    },
    '今日完成',
    '进行中事项',
    '阻塞与风险',
    '明日计划',
    '需协同事项',
  ),
  report(
    {
      templateCode: 'risk-review',
      templateName: '风险评审纪要',
      description: '聚焦风险清单、责任人与缓解措施',
      pageOrSectionHint: 5,
      sortOrder: 30,
    },
    '风险总览',
    '高优先级风险',
    '已关闭风险',
    '缓解措施与负责人',
    '跟踪计划',
  ),
  brief,
  deck(
    {
      templateCode: 'status-update-6',
      templateName: '项目状态更新（6页）',
      description: '更短的状态同步：结论、进展、风险、计划',
      pageOrSectionHint: 6,
      sortOrder: 20,
    },
    '01 封面',
    '02 核心结论',
    '03 本周进展',
    '04 风险与问题',
    '05 下周计划',
    '06 需支持事项',
  ),
  deck(
    {
      templateCode: 'risk-deepdive-8',
      templateName: '风险深潜（8页）',
      description: '以风险与决策为主线的汇报片',
      pageOrSectionHint: 8,
      sortOrder: 30,
    },
    '01 封面',
    '02 风险总览',
    '03 高优先级风险',
    '04 影响面分析',
    '05 缓解进展',
    '06 未关闭问题',
    '07 决策请求',
    '08 附录：来源摘要',
  ),
]

/** In the order in which they are offered; of both kinds when none is named. */
export const listBuiltInTemplates = (kind?: DocumentKind): WorkspaceTemplate[] =>
  templates
    .filter(template => !kind || template.kind === kind)
    .sort((one, other) => (one.sortOrder ?? 0) - (other.sortOrder ?? 0))

export const findBuiltInTemplate = (kind: DocumentKind, code: string): WorkspaceTemplate | undefined =>
  templates.find(template => template.kind === kind && template.templateCode === code)

export const defaultBuiltInTemplate = (kind: DocumentKind): WorkspaceTemplate =>
  kind === 'report' ? weekly : brief

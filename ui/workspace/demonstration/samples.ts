import type {
  DocumentKind,
  OutlineItem,
  SessionScope,
  WorkspaceCitation,
  WorkspaceMessage,
  WorkspaceTask,
} from '#contract/meeting-workspace'
import { listBuiltInTemplates } from '../built-in-templates'
import { DEFAULT_SESSION_SCOPE } from '../workspace-state'

export const say = (
  role: WorkspaceMessage['role'],
  content: string,
  fields: Partial<WorkspaceMessage> = {},
): WorkspaceMessage => ({ id: `msg-${crypto.randomUUID()}`, role, content, createdAt: Date.now(), ...fields })

const REPORT = /周报|日报|月报|生成.*报告/
const DECK = /ppt|幻灯片|汇报片/i
const ANALYSIS = /分析|风险|对比/

const asksSeveral = (question: string) =>
  [/周报|日报|月报|报告/, DECK, ANALYSIS].filter(words => words.test(question)).length > 1 ||
  (/并|以及|同时|然后/.test(question) && (REPORT.test(question) || DECK.test(question)))

/** The plan or outline that a request gets at once. A plain question gets neither. */
export function prepare(question: string, scope: SessionScope): WorkspaceMessage | undefined {
  if (asksSeveral(question)) return plan(question, scope)
  if (REPORT.test(question)) return reportOutline(scope)
  return DECK.test(question) ? deckOutline(Number(/(\d+)\s*页/.exec(question)?.[1] ?? 9)) : undefined
}

const TASKS = [
  { id: 't-risk', title: '分析项目风险', words: /风险|分析/ },
  { id: 't-report', title: '生成管理层周报', words: REPORT },
  { id: 't-ppt', title: '生成汇报 PPT', words: DECK },
]

function plan(question: string, scope: SessionScope): WorkspaceMessage {
  const asked = TASKS.filter(({ words }) => words.test(question))
  const { projectName, dateFrom, dateTo, meetingCount } = scope
  return say('task_understanding', '我理解为：', {
    scopeSummary: `${projectName || '项目'}｜${dateFrom} 至 ${dateTo}｜${meetingCount} 场会议`,
    tasks: (asked.length > 0 ? asked : TASKS).map(({ id, title }) => ({ id, title, status: 'pending' })),
  })
}

function usualOutline(kind: DocumentKind) {
  const [template] = listBuiltInTemplates(kind)
  return {
    templateCode: template?.templateCode,
    templateName: template?.templateName,
    outline: template?.outline ?? [],
  }
}

function reportOutline({ meetingCount }: SessionScope): WorkspaceMessage {
  const fields = usualOutline('report')
  const content = `已根据当前 ${meetingCount} 场会议，使用「${fields.templateName}」生成目录：`
  return say('report_outline', content, fields)
}

function deckOutline(pages: number): WorkspaceMessage {
  const { outline: whole, ...fields } = usualOutline('ppt')
  const outline = whole.slice(0, pages || undefined)
  const content = `建议使用「${fields.templateName}」生成 ${outline.length} 页 PPT`
  return say('ppt_outline', content, { ...fields, outline, targetPageCount: outline.length })
}

const CITATIONS: WorkspaceCitation[] = [
  {
    id: 'c1',
    index: 1,
    meetingId: 'm2',
    meetingTitle: '测试评审',
    speaker: '测试负责人',
    time: '00:12:40',
    text: '第二轮测试完成了百分之八十，剩下的用例下周跑完。',
    context: '讨论测试进度。',
    transcriptQuality: 'high',
  },
  {
    id: 'c2',
    index: 2,
    meetingId: 'm3',
    meetingTitle: '设计确认',
    speaker: '设计师',
    time: '00:05:10',
    text: '最终设计稿今天确认，不再改动。',
    context: '讨论设计稿。',
    transcriptQuality: 'high',
  },
  {
    id: 'c3',
    index: 3,
    meetingId: 'm1',
    meetingTitle: '法务沟通',
    speaker: '项目经理',
    time: '00:21:05',
    text: '法务审核还要一周，发布日期要留出余量。',
    context: '讨论发布风险。',
    transcriptQuality: 'medium',
  },
]

const CLOSING: Record<string, string> = {
  strict: '以上内容全部来自所选会议的转写。',
  analyze: '> AI 推断：如果法务审核再推迟，发布日期会受影响。',
}

export function answer(question: string, mode: string, scope: SessionScope): WorkspaceMessage[] {
  if (question.includes('预算调整')) {
    const actions = ['扩大时间范围', '查看相近内容']
    return [say('error', '所选会议中没有关于预算调整的明确记录。', { errorKind: 'empty', actions })]
  }
  if (scope.meetingCount > 500) {
    const content = `当前范围包含 ${scope.meetingCount.toLocaleString()} 场会议，回答可能较慢且不够精确。`
    const actions = ['继续分析', '缩小范围']
    return [say('error', content, { errorKind: 'scope_too_large', actions })]
  }
  const content = [
    `针对「${question}」：`,
    '## 核心结论\n\n项目按计划推进，主要风险是法务审核。',
    '## 已确认\n\n- 测试完成百分之八十 [1]\n- 设计稿已确认 [2]\n- 法务审核还要一周 [3]',
    '## 后续\n\n- 跑完剩余用例\n- 跟进法务\n- 确认发布日期',
    CLOSING[mode] ?? '> 管理层摘要：进度正常，需关注法务审核。',
    scope.restrictedCount > 0 ? `另有 ${scope.restrictedCount} 场相关会议无权访问。` : '',
    '可点击引用编号查看来源。',
  ]
  return [
    say('assistant', content.filter(Boolean).join('\n\n'), { citations: CITATIONS }),
    say('system', '有 1 场会议的转写不够完整，相关结论已标注待核实。'),
  ]
}

/** The messages that come of a plan's task when it is finished. */
export function outcome({ id }: WorkspaceTask): WorkspaceMessage[] {
  if (id === 't-risk')
    return answer('当前项目的主要风险是什么？', 'strict', DEFAULT_SESSION_SCOPE).slice(0, 1)
  return [id === 't-report' ? reportOutline(DEFAULT_SESSION_SCOPE) : deckOutline(9)]
}

export function report(outline: OutlineItem[]): WorkspaceMessage {
  const { dateFrom, dateTo, meetingCount } = DEFAULT_SESSION_SCOPE
  const wordCount = 3200 + 180 * outline.filter(({ enabled }) => enabled).length
  const title = 'SMART 项目管理周报'
  const period = `${dateFrom} 至 ${dateTo}`
  return say('report_result', 'SMART 项目周报已生成', {
    resultMeta: { title, period, meetingCount, wordCount, sourceCount: CITATIONS.length },
  })
}

export function deck(outline: OutlineItem[]): WorkspaceMessage {
  const pageCount = outline.filter(({ enabled }) => enabled).length
  const { meetingCount } = DEFAULT_SESSION_SCOPE
  const title = `SMART 项目简报（${pageCount} 页）`
  return say('ppt_result', '管理层汇报 PPT 已生成', {
    resultMeta: { title, pageCount, meetingCount, sourceCount: CITATIONS.length, progress: 100 },
  })
}

import type { DocumentKind, OutlineItem, WorkspaceTemplate } from '#contract/meeting-workspace'
import { Refusal, type Capability } from '../capability'
import type { PointKind, Texts } from '../sample-meetings/sample-meeting'
import { lastConversation } from './conversations'
import type { Language } from './languages'

/** A chapter or slide, and what belongs in it. */
export interface Section {
  title: Texts
  holds: PointKind[] | 'cover' | 'sources'
  /** Hints on what to write in the section, one a line, in place of the usual ones for what it holds. */
  hints?: Texts
}

export interface Template {
  kind: DocumentKind
  code: string
  name: Texts
  description: Texts
  sections: Section[]
}

const section = (en: string, zh: string, ...holds: PointKind[]): Section => ({ title: { en, zh }, holds })
const cover: Section = { title: { en: 'Title', zh: '封面' }, holds: 'cover' }

const templates: readonly Template[] = [
  {
    kind: 'report',
    code: 'mgmt-weekly',
    name: { en: 'Weekly report', zh: '管理层周报' },
    description: {
      en: 'Progress, decisions, risks, and what management is needed for',
      zh: '面向管理层的项目周报：进展、决策、风险与协调事项',
    },
    sections: [
      section('Overview of the week', '本周概览', 'headline'),
      section('Progress', '核心进展', 'done', 'figure'),
      section('Decisions', '重要决策', 'decision'),
      section('Risks and problems', '风险与问题', 'risk'),
      section('To-dos', '待办事项', 'task'),
      section('Plan for next week', '下周计划', 'next'),
      section('Needed from management', '需要管理层协调的事项', 'need'),
    ],
  },
  {
    kind: 'report',
    code: 'project-daily',
    name: { en: 'Daily report', zh: '项目日报' },
    description: {
      en: 'In short: done today, blockers, and the plan for tomorrow',
      zh: '精简日报：今日完成、阻塞与明日计划',
    },
    sections: [
      section('Done today', '今日完成', 'done'),
      section('In progress', '进行中事项', 'task'),
      section('Blockers', '阻塞与风险', 'risk', 'open'),
      section('Plan for tomorrow', '明日计划', 'next'),
      section('Where help is needed', '需协同事项', 'need'),
    ],
  },
  {
    kind: 'report',
    code: 'risk-review',
    name: { en: 'Risk review', zh: '风险评审纪要' },
    description: {
      en: 'The list of risks, who looks after each, and how',
      zh: '聚焦风险清单、责任人与缓解措施',
    },
    sections: [
      section('Where we stand', '风险总览', 'headline'),
      section('Risks that matter most', '高优先级风险', 'risk'),
      section('Resolved', '已关闭风险', 'done'),
      section('What is done about them, and by whom', '缓解措施与负责人', 'task'),
      section('Follow-up', '跟踪计划', 'next', 'open'),
    ],
  },
  {
    kind: 'ppt',
    code: 'mgmt-brief-9',
    name: { en: 'Management brief', zh: '管理层简报' },
    description: {
      en: 'Key message, progress, risks, and the decisions that are needed',
      zh: '标准管理层汇报结构，含结论、进度、风险与决策事项',
    },
    sections: [
      cover,
      section('Key message', '核心结论', 'headline'),
      section('What was decided', '项目进度', 'decision'),
      section('What is done', '已完成事项', 'done'),
      section('The numbers', '关键数据变化', 'figure'),
      section('Risks', '当前风险', 'risk'),
      section('Open questions', '待解决问题', 'open'),
      section('Plan for next week', '下周计划', 'next', 'task'),
      section('Decisions we need', '需要管理层决策的事项', 'need'),
    ],
  },
  {
    kind: 'ppt',
    code: 'status-update-6',
    name: { en: 'Project status', zh: '项目状态更新' },
    description: {
      en: 'The short form: key message, progress, risks, plan',
      zh: '更短的状态同步：结论、进展、风险、计划',
    },
    sections: [
      cover,
      section('Key message', '核心结论', 'headline'),
      section('Progress this week', '本周进展', 'done', 'figure'),
      section('Risks and problems', '风险与问题', 'risk'),
      section('Plan for next week', '下周计划', 'next', 'task'),
      section('Where we need help', '需支持事项', 'need'),
    ],
  },
  {
    kind: 'ppt',
    code: 'risk-deepdive-8',
    name: { en: 'Risks in depth', zh: '风险深潜' },
    description: {
      en: 'Risks and decisions first',
      zh: '以风险与决策为主线的汇报片',
    },
    sections: [
      cover,
      section('Where we stand', '风险总览', 'headline'),
      section('Risks that matter most', '高优先级风险', 'risk'),
      section('Their impact in numbers', '影响面分析', 'figure'),
      section('What is done about them', '缓解进展', 'task'),
      section('Still open', '未关闭问题', 'open'),
      section('Decisions we need', '决策请求', 'need'),
      { title: { en: 'Sources', zh: '附录：来源摘要' }, holds: 'sources' },
    ],
  },
  {
    kind: 'ppt',
    code: 'product-proposal-8',
    name: { en: 'Product proposal', zh: '产品提案' },
    description: {
      en: 'From the problem to the one decision that you ask for',
      zh: '从问题讲到请求的决定',
    },
    sections: [
      cover,
      {
        ...section('The problem, and who has it', '问题是什么，谁遇到了', 'risk'),
        hints: {
          en: 'Who has the problem? Name one person or team.\nWhat does it cost them each week?\nWhat do they do about it today?',
          zh: '谁遇到了这个问题？写出一个人或一个团队。\n每周因此付出多少？\n他们现在怎么应对？',
        },
      },
      {
        ...section('What we propose', '我们的提案', 'headline'),
        hints: {
          en: 'The proposal in one sentence, without technical terms.\nWhat changes for the person on slide 2?',
          zh: '用一句不带术语的话说出提案。\n对第 2 页提到的人来说会有什么变化？',
        },
      },
      {
        ...section('What is there already', '已有的基础', 'done'),
        hints: {
          en: 'What has been tried, and with whom?\nWhat did they say?\nWhat can be reused?',
          zh: '已经试过什么，和谁一起？\n他们怎么说？\n哪些可以直接沿用？',
        },
      },
      {
        ...section('The numbers behind it', '背后的数据', 'figure'),
        hints: {
          en: 'What does it cost until the first customer uses it?\nWhat does it bring or save in a year?\nFrom when on does it pay?',
          zh: '到第一位客户使用时要花多少？\n一年能带来或节省多少？\n从什么时候开始回本？',
        },
      },
      {
        ...section('What we don’t know yet', '尚不清楚的部分', 'open'),
        hints: {
          en: 'The one assumption that everything hangs on.\nHow it can be tested within two weeks.',
          zh: '一切都取决于的那个假设。\n怎样在两周内验证它。',
        },
      },
      {
        ...section('Plan', '计划', 'next', 'task'),
        hints: {
          en: 'First month: a trial with one team.\nSecond month: what the trial has taught us.\nThird month: everybody, or nobody.',
          zh: '第一个月：和一个团队试用。\n第二个月：根据试用结果改进。\n第三个月：全面推广，或者放弃。',
        },
      },
      {
        ...section('What we ask for', '我们的请求', 'need'),
        hints: {
          en: 'One decision, in one sentence.\nWho makes it, and until when?',
          zh: '用一句话写出需要的一个决定。\n由谁决定，最晚什么时候？',
        },
      },
    ],
  },
]

export function templateOf(kind: DocumentKind, code: unknown): Template {
  const found = templates.find(template => template.kind === kind && template.code === code)
  if (!found) throw new Refusal(1001, 'No such template')
  return found
}

/** Sections have the same ids as in the application's own templates, which have the same codes and sections. */
const idPrefix = (kind: DocumentKind) => (kind === 'report' ? 'ro' : 'po')

export const outlineOf = ({ kind, sections }: Template, language: Language): OutlineItem[] =>
  sections.map(({ title }, index) => ({
    id: `${idPrefix(kind)}-${index + 1}`,
    title: (kind === 'ppt' ? `${String(index + 1).padStart(2, '0')} ` : '') + title[language],
    enabled: true,
  }))

export const sectionOf = ({ sections }: Template, { id }: OutlineItem): Section | undefined =>
  sections[Number(id.split('-').at(-1)) - 1]

const record = (template: Template, language: Language): WorkspaceTemplate => ({
  kind: template.kind,
  templateCode: template.code,
  templateName: template.name[language] ?? '',
  description: template.description[language] ?? '',
  outline: outlineOf(template, language),
  defaultSelected: template.code.startsWith('mgmt'),
})

export const workspaceTemplates: Capability = {
  meetingService: {
    'GET meeting-workspace/templates'(call) {
      const kind = call.query.get('kind')
      const { locale = 'en' } = lastConversation(call) ?? {}
      return templates
        .filter(template => !kind || template.kind === kind)
        .map(template => record(template, locale.startsWith('zh') ? 'zh' : 'en'))
    },
  },
}

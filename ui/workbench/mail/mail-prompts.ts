/** What the agent can be asked to do with the user's mailbox. */
export type MailTaskKind = keyof typeof EMPTY_MAIL_FORMS

/** The first values of each task's form. A choice's value is its label, which goes into the prompt unchanged. */
export const EMPTY_MAIL_FORMS = {
  compose: { to: '', cc: '', subject: '', tone: '正式', bodyPrompt: '' },
  'check-unread': { recentRange: '最近 3 天', limit: '10' },
  search: { from: '', subjectKeyword: '', recentRange: '最近 7 天', unseenOnly: '是' },
  triage: { recentRange: '最近 7 天', goal: '请按优先级整理，并提炼出待办事项' },
  custom: { request: '' },
}
export type MailForms = typeof EMPTY_MAIL_FORMS

/** The prompt that gives the task to the agent. `sender` is the address that the mailbox sends from. */
export function buildMailPrompt<Kind extends MailTaskKind>(
  kind: Kind,
  form: MailForms[Kind],
  sender: string,
): string {
  const lines = [...buildMailPreamble(sender), '', ...BUILDERS[kind](form)]
  return lines.filter(line => line !== undefined).join('\n')
}

/** The lines of a prompt; undefined ones are left out. */
type Lines = (string | undefined)[]

const buildMailPreamble = (sender: string): Lines => [
  '你现在是邮件助手。',
  '当前邮箱配置已由 Kelvane 写入 ~/.openclaw/workspace/.env，请优先使用 imap-smtp-email skill 完成任务。',
  '不要去检查或读取 skills/imap-smtp-email/.env；如果需要确认配置，只检查 ~/.openclaw/workspace/.env。',
  given('当前发件邮箱', sender),
]

const buildComposePrompt = ({ to, cc, subject, tone, bodyPrompt }: MailForms['compose']): Lines => [
  '任务类型：撰写并发送邮件',
  `收件人：${to}`,
  given('抄送', cc),
  `主题：${subject}`,
  `语气：${tone}`,
  '正文要求：',
  bodyPrompt,
  '',
  '如果信息不足，先生成草稿并向我确认，不要擅自发送。',
]

const buildCheckUnreadPrompt = ({ recentRange, limit }: MailForms['check-unread']): Lines => [
  '任务类型：查收未读邮件',
  `时间范围：${recentRange}`,
  `最大数量：${limit}`,
  '',
  '请优先返回邮件摘要，并标记值得我优先处理的邮件。',
]

const buildSearchPrompt = (form: MailForms['search']): Lines => [
  '任务类型：搜索邮件',
  given('发件人包含', form.from),
  given('主题关键词', form.subjectKeyword),
  `时间范围：${form.recentRange}`,
  `仅未读：${form.unseenOnly}`,
  '',
  '请先返回符合条件的邮件摘要，再根据结果给出下一步建议。',
]

const buildTriagePrompt = ({ recentRange, goal }: MailForms['triage']): Lines => [
  '任务类型：整理收件箱',
  `时间范围：${recentRange}`,
  `整理目标：${goal}`,
  '',
  '请按优先级整理，并提炼出待办事项、风险提醒和建议跟进动作。',
]

const buildCustomPrompt = ({ request }: MailForms['custom']): Lines => [
  '任务类型：自定义邮件处理',
  request.trim(),
]

const BUILDERS: { [Kind in MailTaskKind]: (form: MailForms[Kind]) => Lines } = {
  compose: buildComposePrompt,
  'check-unread': buildCheckUnreadPrompt,
  search: buildSearchPrompt,
  triage: buildTriagePrompt,
  custom: buildCustomPrompt,
}

function given(name: string, value: string): string | undefined {
  return value.trim() ? `${name}：${value.trim()}` : undefined
}

/** What the agent can be asked to do with the user's mailbox. */
export type MailTaskKind = keyof typeof EMPTY_MAIL_FORMS

/** Each task's form as it opens. The labels of a choice go into the prompt as they are. */
export const EMPTY_MAIL_FORMS = {
  compose: { to: '', cc: '', subject: '', tone: '正式', bodyPrompt: '' },
  'check-unread': { recentRange: '最近 3 天', limit: '10' },
  search: { from: '', subjectKeyword: '', recentRange: '最近 7 天', unseenOnly: true },
  triage: { recentRange: '最近 7 天', goal: '请按优先级整理，并提炼出待办事项' },
  custom: { request: '' },
}
export type MailForms = typeof EMPTY_MAIL_FORMS

/** The lines of a task. Undefined ones are left out. */
const BUILDERS: { [Kind in MailTaskKind]: (form: MailForms[Kind]) => (string | undefined)[] } = {
  compose: ({ to, cc, subject, tone, bodyPrompt }) => [
    '任务类型：撰写并发送邮件',
    `收件人：${to}`,
    given('抄送', cc),
    `主题：${subject}`,
    `语气：${tone}`,
    '正文要求：',
    bodyPrompt,
    '',
    '如果信息不足，先生成草稿并向我确认，不要擅自发送。',
  ],
  'check-unread': ({ recentRange, limit }) => [
    '任务类型：查收未读邮件',
    `时间范围：${recentRange}`,
    `最大数量：${limit}`,
    '',
    '请优先返回邮件摘要，并标记值得我优先处理的邮件。',
  ],
  search: ({ from, subjectKeyword, recentRange, unseenOnly }) => [
    '任务类型：搜索邮件',
    given('发件人包含', from),
    given('主题关键词', subjectKeyword),
    `时间范围：${recentRange}`,
    `仅未读：${unseenOnly ? '是' : '否'}`,
    '',
    '请先返回符合条件的邮件摘要，再根据结果给出下一步建议。',
  ],
  triage: ({ recentRange, goal }) => [
    '任务类型：整理收件箱',
    `时间范围：${recentRange}`,
    `整理目标：${goal}`,
    '',
    '请按优先级整理，并提炼出待办事项、风险提醒和建议跟进动作。',
  ],
  custom: ({ request }) => ['任务类型：自定义邮件处理', request.trim()],
}

const given = (name: string, value: string) => (value.trim() ? `${name}：${value.trim()}` : undefined)

/** The task as the agent reads it, for the mailbox that `sender` writes from. */
export function buildMailPrompt<Kind extends MailTaskKind>(
  kind: Kind,
  form: MailForms[Kind],
  sender: string,
): string {
  const lines = [
    '你现在是邮件助手。',
    '当前邮箱配置已由 Kelvane 写入 ~/.openclaw/workspace/.env，请优先使用 imap-smtp-email skill 完成任务。',
    '不要去检查或读取 skills/imap-smtp-email/.env；如果需要确认配置，只检查 ~/.openclaw/workspace/.env。',
    sender ? `当前发件邮箱：${sender}` : undefined,
    '',
    ...BUILDERS[kind](form),
  ]
  return lines.filter(line => line !== undefined).join('\n')
}

import { getTranslator } from '../../base/i18n/i18n'
import { withLabel } from '../../base/i18n/with-label'

const t = getTranslator('mail')

/** What the agent can be asked to do with the user's mailbox. */
export type MailTaskKind = keyof MailForms

/** The first values of each task's form. A choice is stored by its key below `mail:choices`. */
export const emptyMailForms = () => ({
  compose: { to: '', cc: '', subject: '', tone: 'formal', bodyPrompt: '' },
  'check-unread': { recentRange: 'days3', limit: '10' },
  search: { from: '', subjectKeyword: '', recentRange: 'days7', unseenOnly: 'yes' },
  triage: { recentRange: 'days7', goal: t('prompts.goal') },
  custom: { request: '' },
})
export type MailForms = ReturnType<typeof emptyMailForms>

/**
 * The prompt that gives the task to the agent, in the user's language, so that the answer comes in it. `sender` is the
 * address that the mailbox sends from.
 */
export function buildMailPrompt<Kind extends MailTaskKind>(
  kind: Kind,
  form: MailForms[Kind],
  sender: string,
): string {
  const preamble = [t('prompts.role'), t('prompts.skill'), t('prompts.settings')]
  const task = withLabel(t('prompts.task'), t(`prompts.${kind}`))
  const lines = [...preamble, given(t('prompts.sender'), sender), '', task, ...BUILDERS[kind](form)]
  return lines.filter(line => line !== undefined).join('\n')
}

/** The lines of a prompt; undefined ones are left out. */
type Lines = (string | undefined)[]

const BUILDERS: { [Kind in MailTaskKind]: (form: MailForms[Kind]) => Lines } = {
  compose: ({ to, cc, subject, tone, bodyPrompt }) => [
    withLabel(t('fields.to'), to),
    given(t('fields.cc'), cc),
    withLabel(t('fields.subject'), subject),
    chosen(t('fields.tone'), tone),
    withLabel(t('fields.bodyPrompt')),
    bodyPrompt,
    '',
    t('prompts.composeEnd'),
  ],
  'check-unread': ({ recentRange, limit }) => [
    chosen(t('fields.recentRange'), recentRange),
    withLabel(t('fields.limit'), limit),
    '',
    t('prompts.check-unreadEnd'),
  ],
  search: ({ from, subjectKeyword, recentRange, unseenOnly }) => [
    given(t('prompts.senderContains'), from),
    given(t('fields.subjectKeyword'), subjectKeyword),
    chosen(t('fields.recentRange'), recentRange),
    chosen(t('fields.unseenOnly'), unseenOnly),
    '',
    t('prompts.searchEnd'),
  ],
  triage: ({ recentRange, goal }) => [
    chosen(t('fields.recentRange'), recentRange),
    withLabel(t('fields.goal'), goal),
    '',
    t('prompts.triageEnd'),
  ],
  custom: ({ request }) => [request.trim()],
}

const chosen = (label: string, choice: string): string => withLabel(label, t(`choices.${choice}`))

const given = (label: string, value: string): string | undefined =>
  value.trim() ? withLabel(label, value.trim()) : undefined

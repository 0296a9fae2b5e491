import { halfWidth } from '../../base/components/tidy-words'

const LABEL = '[A-Za-z0-9](?:[A-Za-z0-9-]{0,61}[A-Za-z0-9])?'
const ADDRESS = new RegExp(`^[A-Za-z0-9._%+-]+@(?:${LABEL}\\.)+[A-Za-z0-9]{2,}$`)

/** Mail services whose domain ends in ".com", each with names that are typed in its place. */
const MISSPELT: Record<string, string[]> = {
  '163': [],
  '126': [],
  qq: [],
  gmail: ['gamil', 'gmal', 'gmial', 'gmaill'],
  sina: ['sian', 'sinna'],
  hotmail: ['hotmal', 'hotmai', 'hotmaill'],
  yahoo: ['yahho', 'yaho', 'yhoo'],
  outlook: ['outllok', 'outloook', 'outlookk'],
  foxmail: ['foxmmail', 'foxmaill'],
  sohu: ['sohuu'],
}
const MISTYPED_ENDINGS = ['co', 'om', 'cm', 'con', 'cpm']

const DOMAIN_MEANT = new Map(
  Object.entries(MISSPELT).flatMap(([service, names]) =>
    [...MISTYPED_ENDINGS.map(ending => `${service}.${ending}`), ...names.map(name => `${name}.com`)].map(
      typed => [typed, `${service}.com`] as const,
    ),
  ),
)

type EmailProblem = { text: 'invalidEmail' } | { text: 'emailTypoHint'; domain: string }

/** What is wrong with an address as typed; undefined if nothing is. */
export function emailProblem(email: string): EmailProblem | undefined {
  if (!ADDRESS.test(email)) return { text: 'invalidEmail' }
  const domain = DOMAIN_MEANT.get(email.slice(email.indexOf('@') + 1).toLowerCase())
  return domain ? { text: 'emailTypoHint', domain } : undefined
}

export const asciiOnly = (typed: string): string => halfWidth(typed).replace(/[^\x20-\x7e]/g, '')

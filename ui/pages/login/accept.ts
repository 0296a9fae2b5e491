import { toast } from 'sonner'
import { getTranslator } from '../../shell/i18n/i18n'
import { emailProblem } from './email-address'
import { passwordProblems } from './password-rule'

const t = getTranslator('login')

/** Whether an address will do; if not, the user reads why. `texts` names the group of the screen. */
export function acceptEmail(email: string, texts: 'login' | 'register'): boolean {
  const problem = emailProblem(email)
  if (problem) toast.error(t(`${texts}.toast.${problem.text}`, problem))
  return !problem
}

/** Whether a password will do; if not, the user reads why. */
export function acceptPassword(password: string): boolean {
  const [problem] = passwordProblems(password)
  if (problem) toast.error(t(`register.toast.${problem}`))
  return !problem
}

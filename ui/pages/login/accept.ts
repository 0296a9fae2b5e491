/*
 * Turns the checks of address, password and code into a yes or no, with a toast explaining each
 * no.
 */
import { toast } from '../../base/chrome/toast'
import { getTranslator } from '../../base/i18n/i18n'
import { emailProblem } from './email-address'
import { isComplete, type EmailProof } from './EmailCodeField'
import { passwordProblems } from './password-rule'

/**
 * Fetched once for the module: these are plain functions, which cannot use the useTranslation
 * hook.
 */
const t = getTranslator('login')

/** The group of texts from which these functions take the toast that explains a refusal. */
type Texts = 'login' | 'register'

export function acceptEmail(email: string, texts: Texts): boolean {
  const problem = emailProblem(email)
  // The problem also supplies the text's values, such as the domain "gmail.com" for a mistyped
  // one.
  if (problem) toast.error(t(`${texts}.toast.${problem.text}`, problem))
  return !problem
}

export function acceptPassword(password: string): boolean {
  // Only the first broken rule is reported.
  const [problem] = passwordProblems(password)
  if (problem) toast.error(t(`register.toast.${problem}`))
  return !problem
}

export function acceptProof(proof: EmailProof, texts: Texts): boolean {
  if (!isComplete(proof)) toast.error(t(`${texts}.toast.incompleteCode`))
  return isComplete(proof)
}

const PASSWORD_MIN = 8
export const PASSWORD_MAX = 20

/** In the order in which broken rules are reported. Each is named after the text that reports it. */
const RULES = {
  passwordTooShort: (password: string) => password.length >= PASSWORD_MIN,
  passwordTooLong: (password: string) => password.length <= PASSWORD_MAX,
  passwordRequiresLetter: (password: string) => /[A-Za-z]/.test(password),
  passwordRequiresNumber: (password: string) => /[0-9]/.test(password),
  passwordRequiresSpecial: (password: string) => /[!@#$%&]/.test(password),
}
export type PasswordProblem = keyof typeof RULES

/** Every rule that a password breaks. */
export const passwordProblems = (password: string): PasswordProblem[] =>
  (Object.keys(RULES) as PasswordProblem[]).filter(rule => !RULES[rule](password))

/** Replaces full-width letters and signs by their plain forms, and removes Chinese characters. */
export const plainPassword = (typed: string): string =>
  typed
    .replace(/[\u4e00-\u9fa5]/g, '')
    .replace(/\u3000/g, ' ')
    .replace(/[\uff01-\uff5e]/g, sign => String.fromCharCode(sign.charCodeAt(0) - 0xfee0))

/*
 * Checks emailProblem against addresses that are fine, malformed or sent to a misspelt mail
 * domain.
 */
import { expect, test } from 'vitest'
import { emailProblem } from './email-address'

test.each([
  ['mira.k+meetings@mail.kelvane.test', undefined],
  ['mira@kelvane.ai', undefined],
  ['mira@kelvane.a', { text: 'invalidEmail' }],
  ['mira@kelvane', { text: 'invalidEmail' }],
  ['mira@home@kelvane.test', { text: 'invalidEmail' }],
  ['mira@-kelvane.test', { text: 'invalidEmail' }],
  [' mira@kelvane.test', { text: 'invalidEmail' }],
  ['mira@gmail.com', undefined],
  ['mira@GMIAL.com', { text: 'emailTypoHint', domain: 'gmail.com' }],
  ['mira@126.con', { text: 'emailTypoHint', domain: '126.com' }],
])('%s: %o', (email, problem) => expect(emailProblem(email)).toEqual(problem))

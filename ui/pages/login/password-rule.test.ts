import { expect, test } from 'vitest'
import { passwordProblems, plainPassword } from './password-rule'

test.each([
  ['Welcome1!', undefined],
  ['a1!bc', 'passwordTooShort'],
  ['Welcome1!Welcome1!Wel', 'passwordTooLong'],
  ['12345678!', 'passwordRequiresLetter'],
  ['Welcome!!', 'passwordRequiresNumber'],
  ['Welcome1?', 'passwordRequiresSpecial'],
])('the first complaint about %s: %s', (password, problem) =>
  expect(passwordProblems(password)[0]).toBe(problem),
)

test('a password typed with an Asian keyboard arrives in plain characters', () =>
  expect(plainPassword('Ｗｅｌ密码ｃｏｍｅ１！　')).toBe('Welcome1! '))

import { homedir, userInfo } from 'node:os'
import { expect, test } from 'vitest'
import { expandPath } from './folders'

test('only a leading tilde means home', () => {
  expect(['~', '~/.openclaw', '/a/~', 'b'].map(expandPath)).toEqual([
    homedir(),
    `${homedir()}/.openclaw`,
    '/a/~',
    'b',
  ])
})

test('what tests write lies in no developer’s home folder', () => {
  expect(homedir()).not.toBe(userInfo().homedir)
})

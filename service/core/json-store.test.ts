import { readdirSync, readFileSync, statSync } from 'node:fs'
import { expect, test, vi } from 'vitest'
import { openJsonStore } from './json-store'
import { useTestFolder } from './test-folder'

interface Values {
  token: string
  count?: number
  [key: string]: unknown
}

const folder = useTestFolder()
const open = (token: string) => openJsonStore<Values>('sample', { token }, folder.at())

test('what was stored is there at the next start, a default made at run time included', () => {
  const store = open('first')
  store.set('a.b', [1])
  store.setMany({ count: 2, extra: true })

  const next = open('second')
  expect(next.all()).toEqual({ token: 'first', 'a.b': [1], count: 2, extra: true })
  next.set('count', undefined)
  expect(next.get('count')).toBeUndefined()
  expect(next.get('constructor')).toBeUndefined()
  next.clear()
  expect(open('third').all()).toEqual({ token: 'second' })
})

test('a stored value of another type than its default is ignored', () => {
  folder.write('sample.json', '{"token": 5, "count": "two"}')
  expect(open('new').all()).toEqual({ token: 'new', count: 'two' })
  expect(open('newer').get('token')).toBe('new')
})

test.skipIf(process.platform === 'win32')('only the owner can read the file', () => {
  open('secret')
  expect(statSync(folder.at('sample.json')).mode & 0o777).toBe(0o600)
})

test.each(['{"token": "half', '[1]', ''])('a file holding %j is set aside, and the defaults hold', text => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  folder.write('sample.json', text)
  expect(open('new').get('token')).toBe('new')
  const aside = readdirSync(folder.at()).find(name => name.includes('unreadable')) ?? ''
  expect(readFileSync(folder.at(aside), 'utf8')).toBe(text)
  vi.restoreAllMocks()
})

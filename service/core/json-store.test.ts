import { mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openJsonStore } from './json-store'

interface Values {
  token: string
  count?: number
  [key: string]: unknown
}

let folder: string
const open = (token: string) => openJsonStore<Values>('sample', { token }, folder)

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'store-'))
})
afterEach(() => rmSync(folder, { recursive: true }))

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

test('a value of another kind than its default is none', () => {
  writeFileSync(join(folder, 'sample.json'), '{"token": 5, "count": "two"}')
  expect(open('new').all()).toEqual({ token: 'new', count: 'two' })
  expect(open('newer').get('token')).toBe('new')
})

test.skipIf(process.platform === 'win32')('only the owner can read the file', () => {
  open('secret')
  expect(statSync(join(folder, 'sample.json')).mode & 0o777).toBe(0o600)
})

test.each(['{"token": "half', '[1]', ''])('a file holding %j is set aside, and the defaults hold', text => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  writeFileSync(join(folder, 'sample.json'), text)
  expect(open('new').get('token')).toBe('new')
  const aside = readdirSync(folder).find(name => name.includes('unreadable')) ?? ''
  expect(readFileSync(join(folder, aside), 'utf8')).toBe(text)
  vi.restoreAllMocks()
})

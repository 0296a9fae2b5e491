import { lstatSync, readdirSync, renameSync, rmSync, statSync, symlinkSync, unlinkSync } from 'node:fs'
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

const copies = () => readdirSync(folder.at()).filter(name => name.includes('unreadable'))

test('a stored value of another type than its default is ignored, and a copy of the file is kept', () => {
  const text = '{"token": 5, "count": "two"}'
  folder.write('sample.json', text)
  expect(open('new').all()).toEqual({ token: 'new', count: 'two' })
  expect(open('newer').get('token')).toBe('new')
  expect(copies().map(name => folder.read(name))).toEqual([text])
})

// Windows lets only administrators make links.
test.skipIf(process.platform === 'win32')(
  'a store that can’t be written has its new defaults in memory until it can',
  () => {
    // The copy that a write makes first would have too long a name.
    const long = `${'x'.repeat(240)}.json`
    folder.write(long, { count: 2 })
    symlinkSync(long, folder.at('sample.json'))
    const store = open('new')
    expect(store.all()).toEqual({ token: 'new', count: 2 })
    expect(() => store.set('count', 3)).toThrow('ENAMETOOLONG')

    renameSync(folder.at(long), folder.at('short'))
    unlinkSync(folder.at('sample.json'))
    symlinkSync('short', folder.at('sample.json'))
    store.set('count', 3)
    expect(open('newer').all()).toEqual({ token: 'new', count: 3 })
  },
)

test.skipIf(process.platform === 'win32').each([
  ['a drive that isn’t mounted', '/unmounted/sample.json'],
  ['a device', '/dev/null'],
])('a link to %s is never replaced', (_what, target) => {
  const store = open('new')
  rmSync(folder.at('sample.json'))
  symlinkSync(target, folder.at('sample.json'))
  expect(() => open('new')).toThrow("can't be read")
  expect(() => store.set('count', 3)).toThrow("can't be read")
  expect(() => store.clear()).toThrow("can't be read")
  expect(lstatSync(folder.at('sample.json')).isSymbolicLink()).toBe(true)
})

test.skipIf(process.platform === 'win32')('only the owner can read the file', () => {
  open('secret')
  expect(statSync(folder.at('sample.json')).mode & 0o777).toBe(0o600)
})

test.each(['{"token": "half', '[1]', ''])('a file holding %j is set aside, and the defaults hold', text => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  folder.write('sample.json', text)
  expect(open('new').get('token')).toBe('new')
  expect(copies().map(name => folder.read(name))).toEqual([text])
  vi.restoreAllMocks()
})

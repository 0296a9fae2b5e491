import { join } from 'node:path'
import { expect, test } from 'vitest'
import { resolveUiFile } from './ui-file'

test.each([
  ['/', 'index.html'],
  ['/assets/a%20b.js', 'assets/a b.js'],
  ['//assets/a..b.js', 'assets/a..b.js'],
])('%s names %s', (path, file) => expect(resolveUiFile('/ui', path)).toBe(join('/ui', file)))

test.each(['/..%2fsecret', '/a/..%5c..%5csecret', '/%2e%2e/secret', '//'])('%s leaves the folder', path =>
  expect(resolveUiFile('/ui', path)).toBeNull(),
)

test('a broken escape is an error', () => expect(() => resolveUiFile('/ui', '/%zz')).toThrow(URIError))

import { expect, test } from 'vitest'
import { findObject, objectAt, parseJsonObject, type JsonObject } from './json-object'

test('a file that PowerShell has written is read like any other', () => {
  expect(parseJsonObject('\uFEFF{"gateway": {}}\r\n')).toEqual({ gateway: {} })
})

test('an object deep in a document is found, or made where something else stands', () => {
  const document: JsonObject = { channels: { telegram: { accounts: ['odd'] } }, plugins: ['/odd'] }
  expect(findObject(document, 'channels', 'telegram', 'accounts')).toBeUndefined()
  objectAt(document, 'channels', 'telegram', 'accounts').default = {}
  expect(findObject(document, 'channels', 'telegram', 'accounts')).toEqual({ default: {} })
})

test('a key from outside can’t reach what every object inherits', () => {
  expect(findObject({}, 'constructor')).toBeUndefined()
  expect(findObject({}, '__proto__')).toBeUndefined()
  expect(() => objectAt({}, 'channels', '__proto__')).toThrow('no valid name')
  objectAt({}, 'constructor').enabled = false
  expect({}.constructor).not.toHaveProperty('enabled')
})

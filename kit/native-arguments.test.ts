import { expect, test } from 'vitest'
import { checkArguments } from './native-arguments'

const bytes = (size: number) => new Uint8Array(size)

test.each([
  ['system', ['rm'], 'a function of another library'],
  ['toString', [], 'a name every object has'],
  ['get_sn', [bytes(63)], 'a buffer that the serial number would overrun'],
  ['ReadTripleData', [bytes(64), bytes(64)], 'a missing buffer'],
  ['ReadToken', [bytes(16), 17], 'a length beyond the buffer'],
  ['ReadToken', [bytes(16), -1], 'a negative length'],
  ['WriteToken', [1234], 'a number that would be taken for an address'],
  ['SetDataSaveAddress', [2 ** 31], 'a number that is no int'],
])('native code never gets %s(%s): %s', (name, args, _danger) => {
  expect(() => checkArguments(name, args)).toThrow(name)
})

test('arguments that fit become a call', () => {
  expect(checkArguments('ReadToken', [bytes(16), 8])).toEqual({
    name: 'ReadToken',
    inputs: [],
    outputSizes: [8],
  })
})

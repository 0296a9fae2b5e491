/*
 * Feeds JSON texts to `parseMindMapJson` and compares the resulting trees, written as short
 * outlines, with the expected ones. The cases cover varied field names, trees in pieces, input
 * that would grow without end, and input that is refused with a message.
 */
import { expect, test } from 'vitest'
import '../../base/cloud/fake-page'
import { getTranslator } from '../../base/i18n/i18n'
import { parseMindMapJson, type MindMapNode } from './mind-map-nodes'

const read = (text: string) => parseMindMapJson(text, getTranslator())
/**
 * Writes a tree as one string: A with the children B and C becomes `A(B C)`.
 */
const outline = ({ Title, Topic }: MindMapNode): string =>
  Topic.length > 0 ? `${Title}(${Topic.map(outline).join(' ')})` : Title

test.each([
  [{ title: 'A', children: ['B', { name: 'C' }, ''] }, ['A(B C)'], 'any of the known field names'],
  [{ Title: '', Topic: [{ text: 'Y' }] }, ['-(Y)'], 'a title that is missing'],
  [['A', 'B'], ['A', 'B'], 'several trees'],
  [
    [
      { name: 'A', nodes: ['B'] },
      { name: 'B', nodes: ['C'] },
    ],
    ['A(B(C))'],
    'a tree in pieces',
  ],
  [
    [
      { name: 'A', nodes: ['B'] },
      { name: 'B', nodes: ['A'] },
    ],
    ['A(B(A(B)))'],
    'pieces in a circle',
  ],
  [{ name: 'A', nodes: ['A'] }, ['A(A)'], 'a child with the name of its root'],
] as [unknown, string[], string][])('%j is read as %j: %s', (value, expected) => {
  expect(read(JSON.stringify(value)).nodes.map(outline)).toEqual(expected)
})

test('a short text that describes an endless map, or a bottomless one, ends', () => {
  const pieces = Array.from({ length: 14 }, (_, index) => index)
  // Each of the 14 pieces names all 14, itself included. Following every name would multiply the
  // nodes at each level without end, so the count below shows that the parser stops.
  const map = pieces.map(name => ({ name: `${name}`, nodes: pieces.map(String) }))
  const count = ({ Topic }: MindMapNode): number => 1 + Topic.reduce((sum, node) => sum + count(node), 0)
  expect(read(JSON.stringify(map)).nodes.reduce((sum, node) => sum + count(node), 0)).toBeLessThan(4000)
  // Nested empty arrays hold no node, however deep; the nested objects after them still give their
  // one root.
  expect(read('['.repeat(50_000) + ']'.repeat(50_000)).nodes).toEqual([])
  expect(read('{"name":"a","nodes":['.repeat(20_000) + ']}'.repeat(20_000)).nodes).toHaveLength(1)
})

// A refused text doesn't throw: the result has no nodes and carries a message.
test.each([
  ['[]', 'Mind map empty or unsupported'],
  ['{"Title":"","title":"X"}', 'Mind map empty or unsupported'],
  ['42', 'Invalid data format'],
  ['null', 'Invalid data format'],
  ['# no JSON', expect.stringContaining('JSON')],
])('%s is refused', (text, error) => expect(read(text)).toEqual({ nodes: [], error }))

import { expect, test } from 'vitest'
import { buildCorsWebRequestUrlPatterns, isOn } from './build-switches'

test('each cloud origin gives one pattern, however it is written', () => {
  const origins = [
    'https://a.test//',
    'https://a.test',
    ' https://a.test/* ',
    '',
    ' ',
    'undefined',
    'https://b.test',
  ]
  expect(buildCorsWebRequestUrlPatterns(origins)).toEqual(['https://a.test/*', 'https://b.test/*'])
})

test('only the word false switches off', () => {
  expect(['FALSE', 'false ', '', '0'].map(isOn)).toEqual([false, true, true, true])
})

/*
 * Covers plain versions, prefixed and suffixed ones, a finished code, and text without numbers.
 */
import { expect, test } from 'vitest'
import { formatAppVersionCode } from './app-version-code'

test.each([
  ['1.2.3', 'CN-P-V1.2'],
  ['v10.04.1-beta', 'CN-P-V10.04'],
  [' in-r-v3.7 ', 'IN-R-V3.7'],
  ['beta', 'CN-P-beta'],
])('%s is shown as %s', (version, code) => expect(formatAppVersionCode(version)).toBe(code))

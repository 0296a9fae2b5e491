import { expect, test } from 'vitest'
import { ensureWindowsCliOnPath } from './windows-path'

const answer = { code: 0, stdout: '', stderr: '', timedOut: false }

test.each([
  [{ stdout: 'already-present\r\n' }, 'already-present'],
  [{ stdout: 'added' }, 'Unexpected PowerShell output: added'],
  [{ code: 1, stderr: 'Access denied\r\n' }, 'Access denied'],
])('a PATH script that ends with %o: %s', async (end, expected) => {
  const result = ensureWindowsCliOnPath('resources/cli/openclaw.cmd', async () => ({ ...answer, ...end }))
  expect(await result.catch((error: Error) => error.message)).toBe(expected)
})
